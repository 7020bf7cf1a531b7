import { Controller, controllerFamily } from '@/platform/container/container'
import { after } from '@/platform/time/timers'

/** In milliseconds: while a list rides past, no video starts. */
const rest = 150

/** Which of the videos of a page plays: the one that takes most room on the screen. */
export class MostVisible extends Controller<string | undefined> {
  readonly #areas = new Map<string, number>()
  #cancel = () => {}

  constructor() {
    super(undefined)
  }

  /** `area`: how much room a video takes on the screen, or 0 when it can hardly be seen. */
  readonly report = (view: string, area: number) => {
    if (area > 0) this.#areas.set(view, area)
    else this.#areas.delete(view)
    if (area === 0 && view === this.state) this.state = undefined
    this.#cancel()
    this.#cancel = after(rest, () => this.#chooseBest())
  }

  /** The member has chosen a video: it plays until they scroll on. */
  readonly choose = (view: string) => {
    this.#cancel()
    this.state = view
  }

  override dispose() {
    this.#cancel()
  }

  #chooseBest() {
    let best = this.state
    for (const [view, area] of this.#areas)
      if (area > (best === undefined ? 0 : this.#areas.get(best)!)) best = view
    this.state = best
  }
}

export const mostVisibleProvider = controllerFamily('mostVisible', (_, _pageId: number) => new MostVisible())

interface Look {
  readonly intersectionRect: DOMRectReadOnly
  readonly boundingClientRect: DOMRectReadOnly
  readonly rootBounds: DOMRectReadOnly | null
}

/** 0 unless more than half of a video is seen; of one higher than the screen, it must fill more than half of that. */
export function areaOf({ intersectionRect: seen, boundingClientRect: whole, rootBounds }: Look): number {
  const height = Math.min(whole.height, rootBounds?.height ?? whole.height)
  return seen.width > whole.width / 2 && seen.height > height / 2 ? seen.width * seen.height : 0
}
