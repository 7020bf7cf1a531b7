/*
 * Defines the Tavo+ path apart from the screen that it opens.
 */
import { defineLocation } from '@/platform/navigation/location'

export const tavoPlusLocation = defineLocation('/tavo-plus')
