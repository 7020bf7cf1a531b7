import { defineLocation } from '@/platform/navigation/location'

export const newStoryLocation = defineLocation('/stories/new')
export const storyLocation = defineLocation('/stories/:authorId')
export const highlightLocation = defineLocation('/users/:ownerId/highlights/:id')

/** Of the stories at a location, only this one is meant. */
export const oneStory = (location: string, story: string) => `${location}?${new URLSearchParams({ story })}`
