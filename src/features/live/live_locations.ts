/*
 * Defines the paths of the live pages, where `:id` stands for one stream's id.
 */
import { defineLocation } from '@/platform/navigation/location'

export const liveLocation = defineLocation('/live')
export const newStreamLocation = defineLocation('/live/new')
export const streamLocation = defineLocation('/live/:id')
export const shareStreamLocation = defineLocation('/live/:id/share')
