import { FormatError, type Json } from '@/core/json'
import { findByApiName } from '@/core/network/api_enum'

const free = ['heart', 'fire', 'laugh', 'wow', 'clap', 'romaFlag'] as const
const premium = ['rose', 'coin', 'sparkles', 'music'] as const

/** What a tap sends over a stream, in the order in which it is offered. */
export const liveReactions = [...free, ...premium]
export type LiveReaction = (typeof liveReactions)[number]

/** The most taps of which one message to the service may tell. */
export const mostTaps = 20

/** Some are for members with Tavo+. */
export const reactionsFor = (hasTavoPlus: boolean): readonly LiveReaction[] =>
  hasTavoPlus ? liveReactions : free

/** The flag has no emoji. */
export const reactionEmoji: Partial<Record<LiveReaction, string>> = {
  heart: '❤️',
  fire: '🔥',
  laugh: '😂',
  wow: '😮',
  clap: '👏',
  rose: '🌹',
  coin: '🪙',
  sparkles: '✨',
  music: '🎵',
}

/** What all who watch a stream have tapped in a moment of it. */
export interface CountedReactions {
  readonly streamId: string
  readonly batchId: string
  readonly startedAt: Date
  readonly endedAt: Date
  readonly counts: ReadonlyMap<LiveReaction, number>
}

export function readCountedReactions(json: Json): CountedReactions {
  const [startedAt, endedAt] = [json.time('windowStartedAt'), json.time('windowEndedAt')]
  if (endedAt <= startedAt) throw new FormatError('Invalid live reaction window')
  const counts = json.object('counts')
  const known = counts.keys.flatMap(key => {
    const reaction = findByApiName(liveReactions, key)
    return reaction ? [[reaction, counts.integer(key)] as const] : []
  })
  const [streamId, batchId] = [json.text('streamId'), json.text('batchId')]
  return { streamId, batchId, startedAt, endedAt, counts: new Map(known) }
}
