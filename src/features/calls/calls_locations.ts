/*
 * Defines the paths of the call history and of the call page, apart from the screens so that a
 * link needs none of their code.
 */
import { defineLocation } from '@/platform/navigation/location'

export const callsLocation = defineLocation('/calls')
export const callLocation = defineLocation('/call')
