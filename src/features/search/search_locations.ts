/*
 * Defines the path of the search page in one place.
 */
import { defineLocation } from '@/platform/navigation/location'

export const searchLocation = defineLocation('/search')
