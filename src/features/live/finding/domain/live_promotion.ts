import type { Json } from '@/core/json'
import { texts } from '@/core/l10n/texts'
import { UnknownApiValue } from '@/core/network/api_enum'
import { type LiveStream, readLiveStream } from '../../domain/live_stream'

/** Where streams are shown to who does not look for them. */
export type PromotionSurface = 'stories' | 'reels' | 'inbox'

export interface LivePromotion {
  /** From 1 to 4. */
  readonly level: number
  readonly stream: LiveStream
}

/** By level, from the first. */
export const promotionLevels = texts({
  en: ['Live in Stories', 'Live in Reels', 'Featured live', 'All Tavo'],
  ru: ['Эфир в историях', 'Эфир в Reels', 'Главный эфир', 'Вся Tavo'],
})

export function readLivePromotion(json: Json): LivePromotion {
  const level = json.integer('level')
  if (!promotionLevels.en[level - 1]) throw new UnknownApiValue('live promotion level', level)
  return { level, stream: json.object('stream', readLiveStream) }
}
