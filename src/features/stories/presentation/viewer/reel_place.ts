import type { Story } from '../../domain/story'

interface Beginning {
  /** The one to begin with. Else it is the first that is new to the member, and of a highlight just the first. */
  readonly storyId?: string | undefined
  readonly isHighlight: boolean
}

/**
 * Where a member is in a reel, while its stories come and go: one that leaves makes room for the next, and nobody
 * misses another for that.
 */
export class ReelPlace {
  private constructor(
    private readonly beginning: Beginning,
    /** The oldest first. */
    readonly stories?: readonly Story[],
    /** The one to be seen; where none is left, the last that was. */
    readonly story?: Story,
    /** How often it has begun again. */
    readonly round = 0,
  ) {}

  static before(beginning: Beginning) {
    return new ReelPlace(beginning)
  }

  /** -1: there is nothing to be seen. */
  get index(): number {
    return this.stories?.findIndex(({ id }) => id === this.story?.id) ?? -1
  }

  /**
   * `isHeld`: the one that is seen stays, though its day may be over. `isNewest`: no newer list is on its way. An older
   * one is good enough as long as it has what comes first.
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

  /** Nothing: there is none on that side. */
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
