/*
 * Addresses of the screens about relations between members; `:userId` is whose followers or
 * followed members are listed.
 */
import { defineLocation } from '@/platform/navigation/location'

export const followersLocation = defineLocation('/users/:userId/followers')
export const followingLocation = defineLocation('/users/:userId/following')
export const requestsLocation = defineLocation('/requests')
export const blockedLocation = defineLocation('/blocked')
