/*
 * Defines the location of the page for inviting people.
 */
import { defineLocation } from '@/platform/navigation/location'

export const invitesLocation = defineLocation('/invites')
