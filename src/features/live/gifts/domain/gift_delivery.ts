import { reporter } from '@/core/errors/reporter'
import { FormatError, type Json, present } from '@/core/json'
import { type GiftItem, readGiftItem } from '@/features/gifts/domain/gift'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import { promotionLevels } from '../../finding/domain/live_promotion'

/** A gift that plays now, for everybody in the stream. */
export interface GiftDelivery {
  readonly id: string
  readonly startedAt: Date
  readonly item: GiftItem
}

/** How far gifts have carried a stream. */
export interface GiftProgress {
  readonly points: number
  /** 0 before the first. */
  readonly level: number
  /** Levels promote streams that everybody may watch. */
  readonly canPromote: boolean
  /** The points at which the next level begins; absent on the highest. */
  readonly next?: number
  /** The last level that was reached, and by whose gift. */
  readonly milestone?: { readonly reachedAt: Date; readonly announceAt?: Date; readonly sender?: UserSummary }
}

export interface LiveGifts {
  readonly streamId: string
  readonly revision: number
  readonly serverTime: Date
  readonly progress?: GiftProgress
  readonly active?: GiftDelivery
}

function readDelivery(json: Json): GiftDelivery {
  const [startedAt, endsAt] = [json.time('startedAt'), json.time('endsAt')]
  const item = json.object('item', readGiftItem)
  if (endsAt.getTime() - startedAt.getTime() !== item.gift.durationMs)
    throw new FormatError('Invalid gift interval')
  return { id: json.text('id'), startedAt, item }
}

function readProgress(json: Json): GiftProgress {
  const [level, next] = [json.integer('level'), json.optional.integer('next')]
  const highest = next === undefined ? level : level + 1
  if (highest > promotionLevels.en.length) reporter.recordMessage(`live level without a name: ${highest}`)
  return present({
    ...{ points: json.integer('points'), level, next },
    canPromote: json.boolean('canPromote'),
    milestone: json.optional.object('milestone', milestone =>
      present({
        reachedAt: milestone.time('reachedAt'),
        announceAt: milestone.optional.time('announceAt'),
        sender: milestone.optional.object('sender', readUserSummary),
      }),
    ),
  })
}

export function readLiveGifts(json: Json): LiveGifts {
  const revision = json.integer('revision')
  if (revision < 0) throw new FormatError('Invalid gift revision')
  return present({
    streamId: json.text('streamId'),
    revision,
    serverTime: json.time('serverTime'),
    progress: json.optional.object('progress', readProgress),
    active: json.optional.object('active', readDelivery),
  })
}

/** The newer of two answers, whichever has come first. A gift that is over stays over. */
export function newerGifts(held: LiveGifts | undefined, other: LiveGifts): LiveGifts {
  if (!held || other.revision > held.revision) return other
  if (other.revision < held.revision) return held
  if (!other.active || !held.active) return other.active ? held : other
  return other.serverTime > held.serverTime ? other : held
}

/** What a member has given in a stream, among all who have. */
export interface GiftGiver {
  readonly user: UserSummary
  readonly points: number
  readonly reachedAt: Date
}

export interface GiftRanking {
  readonly items: readonly GiftGiver[]
  readonly nextCursor?: string
  /** The member's own place. `nextPoints` are missing to the one above. */
  readonly own?: { readonly points: number; readonly place: number; readonly nextPoints?: number }
}

export const readGiftRanking = (json: Json): GiftRanking =>
  present({
    items: json.list('items', item => ({
      user: item.object('user', readUserSummary),
      points: item.integer('points'),
      reachedAt: item.time('reachedAt'),
    })),
    nextCursor: json.optional.text('nextCursor'),
    own: json.optional.object('own', own =>
      present({
        points: own.integer('points'),
        place: own.integer('place'),
        nextPoints: own.optional.integer('nextPoints'),
      }),
    ),
  })
