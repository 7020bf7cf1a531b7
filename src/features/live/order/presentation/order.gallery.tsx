/*
 * Provides the gallery with samples of the views for keeping order and of streams on a profile.
 * Each key of the default export names a sample, and its value is a view in a phone frame. The
 * views get made-up facts and callbacks that do nothing, so pressing a row changes nothing.
 */
import type { ReactNode } from 'react'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { LiveStream } from '../../domain/live_stream'
import { OnAir, ShutOut } from '../../finding/presentation/profile_streams'
import type { PersonFacts } from '../domain/person_actions'
import { ParticipantsView } from './participants_sheet'
import { PersonActions } from './person_sheet'
import { WarningDialog } from './use_staff_actions'
import { ViewersView } from './viewers_sheet'

const { ilya, long, mira } = people
/**
 * Async, so it also fits where a promise is expected.
 */
const nothing = async () => {}

/**
 * The column is as high as the frame, 640 unless a sample asks for another height.
 */
const phone = (content: ReactNode, height = 640) => (
  <Phone height={height}>
    <div style={{ display: 'flex', flexDirection: 'column', height }}>{content}</div>
  </Phone>
)

/**
 * `as const` keeps 'none' a literal; as a plain string it would not fit `PersonFacts` once spread.
 */
const free = { isModerator: false, isMuted: false, ban: 'none', mayWrite: true } as const
/**
 * `isVoiced: false` means that not everybody may speak in the chat, and this person is not among
 * those who may.
 */
const asHost: PersonFacts = {
  ...{ ...free, isMe: false, isHost: true, areHost: false, isKeeper: true, standing: 'none' },
  isVoiced: false,
}
const asModerator: PersonFacts = { ...free, isMe: false, isHost: false, areHost: false, isKeeper: true }

/**
 * The username is given because `PersonActions` leaves out the mention without one, and `hasLine`
 * because the sheet is opened at a line.
 */
const actions = (facts: PersonFacts, height?: number) =>
  phone(
    <PersonActions facts={facts} person={{ ...long, username: 'long' }} hasLine choose={nothing} />,
    height,
  )

/**
 * Counted back from when the module is loaded: 64 minutes are 3,840,000 milliseconds, which puts
 * the sample host past the first hour.
 */
const minutesAgo = (minutes: number) => new Date(Date.now() - minutes * 60_000)
const viewers = {
  keyOf: ({ user }: { user: { id: string } }) => user.id,
  ...{ loadMore: nothing, look: nothing, readSince: nothing },
  ...{ refresh: nothing, retryMore: nothing, retry: nothing },
}
/**
 * Host and guests are left out, so that each sample on a profile adds its own: a host alone, a
 * host with two guests, and a guest at somebody else's stream.
 */
const stream: Omit<LiveStream, 'host' | 'guests'> = {
  ...{ id: 's', title: 'Отвечаю на вопросы о том, как всё начиналось', titleRevision: 0, bannerRevision: 0 },
  ...{ previewRevision: 0, visibility: 'public', status: 'live', viewers: 3, peakViewers: 3, giftLevel: 0 },
  createdAt: new Date(),
}

export default {
  'a host, about what somebody has said': actions(asHost, 720),
  'a moderator': actions(asModerator, 480),
  'about who was removed': actions({ ...asHost, ban: 'stream' }, 640),
  'who is on air': phone(
    <ParticipantsView
      participants={[
        { user: mira, role: 'host', joinedAt: minutesAgo(64) },
        { user: long, role: 'guest', joinedAt: minutesAgo(4) },
      ]}
      open={nothing}
    />,
    240,
  ),
  'who is there': phone(
    <ViewersView
      streamId="s"
      open={nothing}
      moderators={[long]}
      restrictions={[
        { user: long, kind: 'ban', scope: 'host' },
        { user: ilya, kind: 'mute', until: new Date() },
        { user: ilya, kind: 'ban', scope: 'stream' },
      ]}
      state={{
        value: {
          items: [
            { user: long, messages: 1204, reactions: 30_155 },
            { user: ilya, messages: 0, reactions: 0 },
          ],
        },
        busy: false,
      }}
      controller={viewers}
    />,
    680,
  ),
  'a warning for the host': phone(<WarningDialog done={nothing} />, 320),
  'on a profile': phone(
    <>
      <OnAir userId="mira" stream={{ ...stream, host: mira, guests: [] }} />
      <OnAir userId="mira" stream={{ ...stream, host: mira, guests: [long, ilya] }} />
      <OnAir userId="ilya" stream={{ ...stream, host: long, guests: [ilya] }} />
      <ShutOut reopen={nothing} />
    </>,
    480,
  ),
} satisfies Gallery
