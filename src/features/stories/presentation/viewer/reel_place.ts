import type { Story } from '../../domain/story'

interface Beginning {
  /** The story to begin with. Without it: the first that is new to the member, in a highlight the very first. */
  readonly storyId?: string | undefined
  readonly isHighlight: boolean
}

/**
 * Where a member is in a reel while its stories come and go. When a story leaves, the next one takes its place, and
 * nobody misses another story for that.
 */
export class ReelPlace {
  private constructor(
    private readonly beginning: Beginning,
    /** The oldest first. */
    readonly stories?: readonly Story[],
    /** The story to be seen or, when none is left, the last that was. */
    readonly story?: Story,
    /** How often the story has begun again. */
    readonly round = 0,
  ) {}

  static before(beginning: Beginning) {
    return new ReelPlace(beginning)
  }

  /** -1 when there is no story to be seen. */
  get index(): number {
    return this.stories?.findIndex(({ id }) => id === this.story?.id) ?? -1
  }

  /**
   * The same place in a new list. `isHeld`: the story on the screen stays, though its day may be over. `isNewest`: no
   * newer list is on its way; an older one is good enough to begin with if it is sure which story comes first.
   */
  among(stories: readonly Story[] | undefined, isHeld: boolean, isNewest = true): ReelPlace {
    const { beginning, story, index, round } = this
    if (!stories || !story) {
      const first = stories && firstOf(stories, beginning)
      const isSure = isNewest || (first && (!first.seen || beginning.isHighlight || beginning.storyId))
      return isSure ? new ReelPlace(beginning, stories, first) : this
    }
    const now = stories.find(({ id }) => id === story.id)
    if (now) return new ReelPlace(beginning, stories, now, round)
    const past = this.stories?.slice(0, Math.max(0, index)).map(({ id }) => id)
    const next = stories.findIndex(({ id }) => !past?.includes(id))
    if (isHeld && index >= 0) {
      const withStory = stories.toSpliced(next < 0 ? stories.length : next, 0, story)
      return new ReelPlace(beginning, withStory, story, round)
    }
    return new ReelPlace(beginning, stories, stories.at(next) ?? story)
  }

  /** Undefined when there is no story on that side. */
  step(by: number): ReelPlace | undefined {
    const next = this.stories?.[this.index + by]
    return next && new ReelPlace(this.beginning, this.stories, next)
  }

  again(): ReelPlace {
    return new ReelPlace(this.beginning, this.stories, this.story, this.round + 1)
  }
}

function firstOf(stories: readonly Story[], { storyId, isHighlight }: Beginning) {
  if (storyId !== undefined) return stories.find(({ id }) => id === storyId)
  return stories.find(({ seen }) => !seen && !isHighlight) ?? stories[0]
}
