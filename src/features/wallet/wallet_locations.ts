/*
 * Defines the wallet's path apart from the screen that it opens.
 */
import { defineLocation } from '@/platform/navigation/location'

export const walletLocation = defineLocation('/me/wallet')
