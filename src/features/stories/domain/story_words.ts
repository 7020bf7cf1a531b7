/** What an author says of a story. It cannot change any more once it is there. */
export interface StoryWords {
  readonly caption?: string
  readonly taggedUserIds: readonly string[]
}

export const sameWords = (one: StoryWords, other: StoryWords) =>
  one.caption === other.caption && one.taggedUserIds.join(' ') === other.taggedUserIds.join(' ')
