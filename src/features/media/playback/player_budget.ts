import { sessionGenerationProvider } from '@/core/auth/session'
import { family } from '@/platform/container/container'
import { videoPlayersProvider } from '@/platform/video/element_player'
import type { VideoPlayer } from '@/platform/video/video_player'

interface Claim {
  readonly mediaId: string
  /** Called just before another view gets the player, which still has this view's video then. */
  readonly onTaken: () => void
}

/** A player in use. */
export interface Loan {
  readonly player: VideoPlayer
  /** The player comes from another view of the same video, and has it loaded. */
  readonly isLoaded: boolean
  /** A view that is covered by another page gives its player away first. */
  setCovered(isCovered: boolean): void
  end(): void
}

/** Who needs a player least gives way first. */
enum Need {
  Covered,
  /** Beside the screen: a swipe may bring it. */
  Ahead,
  OnScreen,
}

interface Use {
  readonly player: VideoPlayer
  readonly claim: Claim
  need: Need
}

/** Lends the phone's players to the views that play videos; there are never more than those. */
export class PlayerBudget {
  #free: VideoPlayer[]
  /** In the order of lending: of two that need their players equally, the earlier one gives way. */
  #uses: Use[] = []

  constructor(players: readonly VideoPlayer[]) {
    this.#free = [...players]
  }

  take(claim: Claim): Loan {
    const same = this.#uses.find(use => use.claim.mediaId === claim.mediaId)
    const player = same ? this.#takeFrom(same) : (this.#free.pop() ?? this.#takeFrom(this.#leastNeeded()))
    if (!same) player.release()
    return this.#lend(player, claim, Need.OnScreen, same !== undefined)
  }

  /** For a video that is likely to come next: never at the cost of one on the screen. */
  takeAhead(claim: Claim): Loan | undefined {
    if (this.#uses.some(use => use.claim.mediaId === claim.mediaId)) return
    if (this.#free.length === 0) {
      const least = this.#leastNeeded()
      if (least.need === Need.OnScreen) return
      least.claim.onTaken()
      this.#return(least)
    }
    return this.#lend(this.#free.pop()!, claim, Need.Ahead, false)
  }

  /** Takes all players back when the account changes: nothing of one plays in another. */
  clear() {
    for (const use of [...this.#uses]) {
      use.claim.onTaken()
      this.#return(use)
    }
  }

  #lend(player: VideoPlayer, claim: Claim, need: Need, isLoaded: boolean): Loan {
    const use: Use = { player, claim, need }
    this.#uses.push(use)
    return {
      player,
      isLoaded,
      setCovered(isCovered) {
        use.need = isCovered ? Need.Covered : Need.OnScreen
      },
      end: () => {
        if (this.#uses.includes(use)) this.#return(use)
      },
    }
  }

  #leastNeeded(): Use {
    return this.#uses.reduce((least, use) => (use.need < least.need ? use : least))
  }

  #takeFrom(use: Use): VideoPlayer {
    use.claim.onTaken()
    this.#uses = this.#uses.filter(each => each !== use)
    return use.player
  }

  #return(use: Use) {
    this.#uses = this.#uses.filter(each => each !== use)
    use.player.release()
    this.#free.push(use.player)
  }
}

/** Streams have players of their own: one that plays on in the small window takes none from the reels. */
export const playerBudgetProvider = family(
  'playerBudget',
  (ref, use: 'posts' | 'streams') => {
    ref.watch(sessionGenerationProvider)
    const budget = new PlayerBudget(ref.watch(videoPlayersProvider)[use])
    ref.onDispose(() => budget.clear())
    return budget
  },
  { keepAlive: true },
)
