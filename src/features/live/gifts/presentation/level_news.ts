import { Controller, controllerFamily } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import type { GiftClock } from '../domain/gift_clock'
import type { GiftProgress, LiveGifts } from '../domain/gift_delivery'
import { giftClockProvider, liveGiftsProvider } from './live_gifts'

/** In milliseconds. What is older is no news. */
const oldest = 5_000
const shownFor = 3_000

/** A level that a stream has reached just now. */
export class LevelNews extends Controller<GiftProgress | undefined> {
  #cancel = () => {}

  constructor(private readonly clock: Pick<GiftClock, 'now'>) {
    super(undefined)
  }

  hear(now: LiveGifts | undefined, before: LiveGifts | undefined) {
    const progress = now?.progress
    if (!progress?.canPromote || !progress.milestone) return
    if (progress.level <= (before?.progress?.level ?? 0)) return
    if (this.clock.now - progress.milestone.reachedAt.getTime() > oldest) return
    this.#cancel()
    this.state = progress
    this.#cancel = after(shownFor, () => {
      this.state = undefined
    })
  }

  override dispose() {
    this.#cancel()
  }
}

export const levelNewsProvider = controllerFamily('levelNews', (ref, streamId: string) => {
  const news = new LevelNews(ref.watch(giftClockProvider))
  // Who opens the stream a moment after that is told, too.
  news.hear(ref.read(liveGiftsProvider(streamId)).value, undefined)
  ref.listen(liveGiftsProvider(streamId), (now, before) => news.hear(now.value, before?.value))
  return news
})
