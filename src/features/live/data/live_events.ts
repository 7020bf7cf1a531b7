/*
 * Turns the messages of the live line into `LiveEvent` values. A table maps the name of each
 * message to a function that reads its `Json` and returns an object whose `kind` tells listeners
 * which event it is. Every event carries a `streamId`, by which listeners pick out their stream.
 * Messages that hold nothing but ids share two small makers of such functions, and an invitation
 * has a reader of its own, which also works out how long it is still open.
 */
import type { Json } from '@/core/json'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { readUserSummary } from '@/features/people/domain/user_summary'
import { type CallOnStage, longestCallOnStage } from '../domain/call_on_stage'
import type { LiveEvent } from '../domain/live_event'
import { readLiveStream } from '../domain/live_stream'
import { readLiveChatMessage, readLiveMute } from '../domain/stream_details'

/**
 * Called with a kind, this returns the reader for the table. `K` keeps the literal type, so
 * `about('ended')` yields the kind 'ended' and not just any string, as the union of events needs.
 */
const about =
  <K extends string>(kind: K) =>
  (json: Json) => ({ kind, streamId: json.text('streamId') })

const aboutMember =
  <K extends string>(kind: K) =>
  (json: Json) => ({ kind, streamId: json.text('streamId'), userId: json.text('userId') })

export const liveEventsProvider = realtimeEvents<LiveEvent>('liveEvents', {
  'live:started': json => {
    // The id lies inside the stream here, not beside it as in most other messages.
    const { id: streamId, visibility } = json.object('stream', readLiveStream)
    return { kind: 'started', streamId, visibility }
  },
  'live:ended': about('ended'),
  'live:chat': json => {
    // The message names its stream itself, so the event takes the id from there.
    const message = json.object('message', readLiveChatMessage)
    return { kind: 'chat', streamId: message.streamId, message }
  },
  'live:chat:deleted': json => ({
    kind: 'chatDeleted',
    streamId: json.text('streamId'),
    messageId: json.text('messageId'),
  }),
  'live:moderator': json => ({
    kind: 'moderator',
    streamId: json.text('streamId'),
    isModerator: json.boolean('moderator'),
  }),
  'live:warned': json => ({
    kind: 'warned',
    streamId: json.text('streamId'),
    note: json.optional.text('note'),
  }),
  'live:muted': json => ({ kind: 'muted', streamId: json.text('streamId'), mute: readLiveMute(json) }),
  'live:unmuted': about('unmuted'),
  'live:banned': about('banned'),
  'live:viewers': json => ({
    kind: 'viewers',
    streamId: json.text('streamId'),
    viewers: json.integer('viewers'),
    peakViewers: json.integer('peakViewers'),
  }),
  'live:microphone': json => ({
    kind: 'microphone',
    streamId: json.text('streamId'),
    on: json.boolean('on'),
  }),
  'live:title': json => ({
    kind: 'title',
    streamId: json.text('streamId'),
    title: json.text('title'),
    revision: json.integer('revision'),
  }),
  'live:banner': json => ({
    kind: 'banner',
    streamId: json.text('streamId'),
    text: json.optional.text('text'),
    revision: json.integer('revision'),
  }),
  'live:guests': json => ({
    kind: 'guests',
    streamId: json.text('streamId'),
    guests: json.list('guests', readUserSummary),
  }),
  'live:guest-microphones': json => ({
    kind: 'guestMicrophones',
    streamId: json.text('streamId'),
    mutedGuestIds: json.texts('mutedGuestIds'),
  }),
  'live:guest:invited': json => ({ kind: 'invited', ...readInvited(json) }),
  'live:guest:on-air': about('onAir'),
  'live:guest:off-air': about('offAir'),
  'live:guest:declined': about('declined'),
  'live:guest:invite-dropped': about('inviteDropped'),
  'live:guest:asked': json => ({
    kind: 'asked',
    streamId: json.text('streamId'),
    user: json.object('user', readUserSummary),
  }),
  'live:guest:ask-dropped': aboutMember('askDropped'),
  'live:guest:answered': aboutMember('inviteAnswered'),
})

/**
 * It may stand below the table that uses it, because the table calls it only when an invitation is
 * read. A missing title becomes an empty string.
 */
export const readInvited = (json: Json): CallOnStage => ({
  streamId: json.text('streamId'),
  host: json.object('host', readUserSummary),
  title: json.optional.text('title') ?? '',
  expiresIn: invitationLasts(json),
})

/** In milliseconds from now. If the event doesn't say it in a known form, it is the longest time. */
function invitationLasts({ raw: { expiresInMs, expiresAt } }: Json) {
  // A duration comes first, as it doesn't depend on the phone's clock. Fractions are cut off:
  // 29999.7 gives 29999.
  if (typeof expiresInMs === 'number') return Math.trunc(expiresInMs)
  // `Date.parse` gives NaN for text it can't read, so a missing time and a malformed one both end
  // in the longest time.
  const until = typeof expiresAt === 'string' ? Date.parse(expiresAt) : Number.NaN
  // Negative if the time has passed: with an end at 12:00:30, the result is 30000 at 12:00:00 and
  // -10000 at 12:00:40.
  return Number.isNaN(until) ? longestCallOnStage : until - Date.now()
}
