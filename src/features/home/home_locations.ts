/*
 * Defines the location of the home page, the root path.
 */
import { defineLocation } from '@/platform/navigation/location'

export const homeLocation = defineLocation('/')
