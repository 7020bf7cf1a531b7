/** The location of one story alone, among those at `location`. */
export const oneStory = (location: string, story: string) => `${location}?${new URLSearchParams({ story })}`
