/*
 * Lays out the call screen, the history rows and the small floating call in fixed states, one
 * gallery entry for each. `callOf`, `mediaOf` and `active` build a session from sample people and
 * pictures, and `screen` puts it on a phone. No call is made and no device opened: the operations
 * do nothing, so pressing a button leaves the state as it is.
 */
import { PipRoom, PipTile } from '@/app/widgets/pip/pip_tile'
import { RoomVideoView } from '@/app/widgets/room_video/room_video_view'
import { ApiException } from '@/core/network/api_exception'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people, roomVideos } from '@/gallery/samples'
import type { CallInfo } from '../domain/call_info'
import type { CallMedia, CallVideos } from '../domain/call_media'
import type { CallActive, CallSession } from '../domain/call_session'
import { SmallCall } from './call_pip'
import { CallTile } from './call_tile'
import { CallView } from './call_view'

const { mira, ilya, long } = people
/**
 * Async because the operations of `CallMedia` return promises. One function can serve for all of
 * them, as it takes no arguments and gives no result.
 */
const nothing = async () => {}
const operations = {
  accept: nothing,
  decline: nothing,
  hangUp: nothing,
  toggleMicrophone: nothing,
  toggleCamera: nothing,
  flipCamera: nothing,
}

const { dark, bright } = roomVideos

/**
 * Only the pictures differ from one to the next. `micOn` and `cameraOn` stay true here even for a
 * muted session, which carries its own values.
 */
const mediaOf = (videos: CallVideos): CallMedia => ({
  openDevices: nothing,
  connect: nothing,
  setMicrophone: nothing,
  setCamera: nothing,
  flipCamera: nothing,
  close: nothing,
  // Listening has to return a function that ends it, hence a function within a function.
  listen: () => () => {},
  listenToVideos: () => () => {},
  isRoomConnected: true,
  micOn: true,
  cameraOn: true,
  videos,
})

/**
 * Ilya calls Mira: the same call is outgoing with his id and incoming with hers. Entries that need
 * another caller or status spread their own fields over this.
 */
const callOf = (kind: CallInfo['kind']): CallInfo => ({
  id: kind,
  conversationId: '',
  kind,
  status: 'active',
  createdAt: new Date(),
  caller: ilya,
  callee: mira,
})

/**
 * `more` is spread last and so wins over the defaults. The id is put together from the arguments
 * to tell the sessions apart: `active('video', { line: 'calling' }, { local: dark })` gets `video
 * {"line":"calling"} local`. The call began 754,000 ms ago, which is 12 minutes and 34 seconds.
 */
const active = (
  kind: CallInfo['kind'],
  more: Partial<CallActive> = {},
  videos: CallVideos = {},
): CallActive => ({
  phase: 'active',
  call: { ...callOf(kind), id: `${kind} ${JSON.stringify(more)} ${Object.keys(videos)}` },
  peer: mira,
  media: mediaOf(videos),
  line: 'connected',
  isAlone: false,
  micOn: true,
  cameraOn: true,
  connectedAt: new Date(Date.now() - 754_000),
  ...more,
})

/**
 * Without a height the property is left out altogether, so that `Phone` falls back on its own.
 */
const screen = (session: CallSession, height?: number) => (
  <Phone {...(height && { height })}>
    <CallView session={session} call={operations} />
  </Phone>
)

/**
 * Counted from the same zero, so the call lasted 754 seconds, or 12:34.
 */
const answered = { answeredAt: new Date(0), endedAt: new Date(754_000) }
/**
 * What each row changes in the voice call of `callOf`, and whether it is seen from the caller's
 * side. 90,000,000 ms are 25 hours and 300,000,000 ms a little under three and a half days, so the
 * rows have dates of different age. The `undefined` caller must be written out to replace the one
 * from `callOf`: it is an account that is gone.
 */
const past: readonly (readonly [Partial<CallInfo>, isMine: boolean])[] = [
  [{ status: 'ended', ...answered }, true],
  [{ status: 'ended', kind: 'video', createdAt: new Date(Date.now() - 90_000_000), ...answered }, false],
  [{ status: 'missed', kind: 'video', caller: long, createdAt: new Date(Date.now() - 300_000_000) }, false],
  [{ status: 'missed', createdAt: new Date(0) }, true],
  [{ status: 'cancelled', createdAt: new Date(1) }, false],
  [{ status: 'declined', caller: undefined as never, createdAt: new Date(2) }, false],
]

/**
 * The keys are the names of the entries. `satisfies` checks them against `Gallery` and still keeps
 * the exact keys in the type. In 'refused' the session has no `call`, as when the service has
 * turned it down before there was one.
 */
export default {
  dialing: screen({ phase: 'dialing', peer: mira, kind: 'audio', micOn: true }),
  'a voice call rings': screen({ phase: 'incoming', call: callOf('audio'), peer: ilya, declineToken: '' }),
  'a video call rings': screen({ phase: 'incoming', call: callOf('video'), peer: long, declineToken: '' }),
  answering: screen({ phase: 'answering', call: callOf('audio'), peer: ilya, micOn: true }),
  talking: screen(active('audio')),
  'talking, muted, to an account that is gone': screen(
    active('audio', { peer: undefined as never, micOn: false }),
  ),
  'the line is gone': screen(active('audio', { line: 'reconnecting' })),
  'both pictures': screen(active('video', {}, { remote: dark, local: bright })),
  'a bright picture': screen(active('video', { micOn: false }, { remote: bright, local: dark })),
  'both cameras off': screen(active('video', { cameraOn: false })),
  'the other camera off': screen(active('video', { line: 'reconnecting' }, { local: dark })),
  'not answered yet': screen(active('video', { line: 'calling' }, { local: dark })),
  ended: screen({ phase: 'finished', peer: mira, call: callOf('audio'), outcome: 'ended' }),
  refused: screen({
    phase: 'finished',
    peer: mira,
    outcome: new ApiException({ statusCode: 409, code: 'calls_not_allowed' }),
  }),
  history: (
    <Phone height={460}>
      {past.map(([more, isMine]) => (
        <CallTile
          key={JSON.stringify(more)}
          call={{ ...callOf('audio'), ...more }}
          myId={isMine ? 'ilya' : 'mira'}
          callBack={nothing}
        />
      ))}
    </Phone>
  ),
  small: (
    <div style={{ position: 'relative', height: 420, background: 'var(--sheet)' }}>
      <PipRoom>
        <PipTile title="Mira Holm" view={<RoomVideoView video={bright} />} open={nothing} close={nothing} />
      </PipRoom>
    </div>
  ),
  'small, without a picture': (
    <div style={{ position: 'relative', height: 420 }}>
      <PipRoom>
        <PipTile
          title="Mira Holm"
          view={<SmallCall session={active('audio', { peer: long })} />}
          open={nothing}
          close={nothing}
        />
      </PipRoom>
    </div>
  ),
  'small, ended': (
    <div style={{ position: 'relative', height: 420 }}>
      <PipRoom>
        <PipTile
          title="Mira Holm"
          view={
            <SmallCall
              session={{ phase: 'finished', peer: mira, call: callOf('audio'), outcome: 'connectionLost' }}
            />
          }
          open={null}
          close={null}
        />
      </PipRoom>
    </div>
  ),
  turned: screen(active('video', {}, { remote: dark, local: bright }), 300),
} satisfies Gallery
