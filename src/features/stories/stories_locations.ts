/*
 * Address patterns for stories and highlights, where a colon marks a parameter.
 */
import { defineLocation } from '@/platform/navigation/location'

export const newStoryLocation = defineLocation('/stories/new')
export const storyLocation = defineLocation('/stories/:authorId')
export const highlightLocation = defineLocation('/users/:ownerId/highlights/:id')
