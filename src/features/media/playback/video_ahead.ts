import { provider } from '@/platform/container/container'
import { isVast } from '@/platform/pictures/vast'
import { after } from '@/platform/time/timers'
import type { VideoAttachment } from '../domain/visual_media'
import { type Loan, type PlayerBudget, playerBudgetProvider } from './player_budget'

/** In milliseconds: who hurries past many videos has none of them prepared. */
const rest = 400

/** Gets the one video ready that is likely to come next. Whoever shows it then takes it over as it is. */
export class VideoAhead {
  #expected: string | undefined
  #loan: Loan | undefined
  #cancel = () => {}

  constructor(private readonly budget: Pick<PlayerBudget, 'takeAhead'>) {}

  readonly expect = (video: VideoAttachment) => {
    const { id, url } = video
    if (id === this.#expected || isVast(video, 'film')) return
    this.clear()
    this.#expected = id
    this.#cancel = after(rest, () => {
      this.#loan = this.budget.takeAhead({ mediaId: id, onTaken: () => this.#forget() })
      if (this.#loan) this.#loan.player.load(url)
      else this.#forget()
    })
  }

  clear() {
    this.#cancel()
    this.#loan?.end()
    this.#forget()
  }

  #forget() {
    this.#expected = undefined
    this.#loan = undefined
  }
}

/** Ends with the last view that expects something. */
export const videoAheadProvider = provider('videoAhead', ref => {
  const ahead = new VideoAhead(ref.watch(playerBudgetProvider('posts')))
  ref.onDispose(() => ahead.clear())
  return ahead
})
