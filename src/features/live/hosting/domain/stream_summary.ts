/*
 * Reads a stream's summary, and one visitor, from JSON into typed values, and refuses numbers and
 * combinations that can't be true. `readLiveSummary` first takes the id of the stream that was
 * asked for and gives back the reader for its answer. That reader passes the smaller readers on to
 * `json.object` and `json.list`, so a bad number deep inside fails the whole summary. Only when
 * all fields are read does `isConsistent` compare them with one another.
 */
import { FormatError, type Json, present } from '@/core/json'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'

const statuses = ['live', 'ready', 'unavailable'] as const

export interface LiveMetrics {
  /** Known only when everybody was counted. */
  readonly uniqueViewers?: number
  readonly peakViewers?: number
  readonly reactions: number
  readonly messages: number
  readonly gifts: number
  readonly durationMs: number
}

interface ActiveViewer {
  readonly user: UserSummary
  readonly reactions: number
  readonly watchedMs?: number
}

/** How a stream went. */
export interface LiveSummary {
  readonly host: UserSummary
  readonly title: string
  readonly startedAt?: Date
  readonly endedAt?: Date
  readonly status: (typeof statuses)[number]
  /** Only of a stream that is over, and was on air. */
  readonly metrics?: LiveMetrics
  /** The most active ones. */
  readonly topViewers: readonly ActiveViewer[]
  /** Who was on stage with the host. */
  readonly guests: readonly UserSummary[]
  readonly hasMoreGuests: boolean
  readonly canSeeViewers: boolean
  readonly viewersComplete: boolean
}

/** One of those who watched, or were on stage. */
export interface LiveVisitor {
  readonly id: string
  readonly user: UserSummary
  readonly reactions: number
  readonly viewedAt: Date
}

/**
 * A longer list makes the whole summary fail in `isConsistent`; it isn't cut to this length.
 */
const mostTopViewers = 3

/**
 * Zero passes, and so does an absent value. `T` keeps the type as it came in: a required number
 * stays a `number`, an optional one may still be undefined.
 */
function notNegative<T extends number | undefined>(key: string, value: T): T {
  if (value !== undefined && value < 0) throw new FormatError(`Negative live statistic ${key}`)
  return value
}

const count = (json: Json, key: string): number => notNegative(key, json.integer(key))

const maybeCount = (json: Json, key: string) => notNegative(key, json.optional.integer(key))

const readMetrics = (json: Json): LiveMetrics =>
  present({
    uniqueViewers: maybeCount(json, 'uniqueViewers'),
    peakViewers: maybeCount(json, 'peakViewers'),
    reactions: count(json, 'reactions'),
    messages: count(json, 'messages'),
    gifts: count(json, 'gifts'),
    durationMs: count(json, 'durationMs'),
  })

const readActiveViewer = (json: Json): ActiveViewer =>
  present({
    user: json.object('user', readUserSummary),
    reactions: count(json, 'reactions'),
    watchedMs: maybeCount(json, 'watchedMs'),
  })

export const readLiveVisitor = (json: Json): LiveVisitor => ({
  id: json.text('id'),
  user: json.object('user', readUserSummary),
  reactions: count(json, 'reactions'),
  viewedAt: json.time('viewedAt'),
})

export const readLiveSummary =
  (streamId: string) =>
  (json: Json): LiveSummary => {
    // Checked before the other fields, so that an answer about another stream fails for this
    // reason and not for one of its contents.
    if (json.text('streamId') !== streamId) throw new FormatError('Wrong live summary stream')
    const summary = present({
      host: json.object('host', readUserSummary),
      title: json.text('title'),
      startedAt: json.optional.time('startedAt'),
      endedAt: json.optional.time('endedAt'),
      status: json.enum('status', statuses),
      metrics: json.optional.object('metrics', readMetrics),
      topViewers: json.list('topViewers', readActiveViewer),
      guests: json.list('guests', readUserSummary),
      hasMoreGuests: json.boolean('hasMoreGuests'),
      canSeeViewers: json.boolean('canSeeViewers'),
      viewersComplete: json.boolean('viewersComplete'),
    })
    if (!isConsistent(summary)) throw new FormatError('Inconsistent live summary')
    return summary
  }

/**
 * Holds the rules between fields, which reading them one by one can't check.
 */
function isConsistent({ status, endedAt, metrics, topViewers, viewersComplete }: LiveSummary) {
  const isReady = status === 'ready'
  // Metrics come exactly with `ready`: a `ready` summary without them is refused, and so is a
  // `live` one that has them. Three top viewers pass, four don't.
  if (isReady !== (metrics !== undefined) || topViewers.length > mostTopViewers) return false
  if (!metrics) return true
  // Compared with undefined and not by truth, because 0 unique viewers is a known count: with
  // `viewersComplete` it passes, without it the summary is refused.
  return endedAt !== undefined && (metrics.uniqueViewers !== undefined) === viewersComplete
}
