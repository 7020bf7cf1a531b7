/*
 * The address of a member's gift collection, by user id.
 */
import { defineLocation } from '@/platform/navigation/location'

export const giftCollectionLocation = defineLocation('/users/:userId/gifts')
