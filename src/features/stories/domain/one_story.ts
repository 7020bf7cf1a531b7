/** Of the stories at a location, only this one is meant. */
export const oneStory = (location: string, story: string) => `${location}?${new URLSearchParams({ story })}`
