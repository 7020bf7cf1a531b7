/*
 * Lays out samples of the live widgets for the gallery: the small marks, the stage with none to
 * four guests, and the stage inside the small window. The stage entries share one helper and
 * differ in guest count or height. Everything is fed from sample people and videos, and the
 * handlers do nothing.
 */
import { Eye, MicOff } from 'lucide-react'
import { PipRoom, PipTile } from '@/app/widgets/pip/pip_tile'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people, roomVideos } from '@/gallery/samples'
import { LiveRingAvatar } from '../finding/presentation/live_ring_avatar'
import { LiveStage } from '../stage/presentation/live_stage'
import { LiveAirBadge } from './widgets/live_air_badge'
import { LiveBadge } from './widgets/live_badge'
import { LiveFaces } from './widgets/live_faces'
import { LivePill } from './widgets/live_pill'

const { mira, ilya, long } = people
const { dark, bright } = roomVideos
/**
 * Stands in for the required callbacks, so buttons appear as they would in use but have no effect.
 */
const nothing = () => {}
/**
 * The last two are copies of sample people under other ids, so that four guests can share a stage
 * without two of them having the same id.
 */
const everybody = [ilya, long, { ...mira, id: 'anna' }, { ...ilya, id: 'oleg' }]

/**
 * Takes the first `guests` of `everybody`: 0 leaves the host alone, 4 shows them all. A guest
 * video is given just for the id `ilya`, so larger stages also show guests without one. `turned`
 * passes a height of 200 instead of 640.
 */
const stage = (guests: number, height = 640) => (
  <Phone height={height}>
    <LiveStage
      hostId="mira"
      guests={everybody.slice(0, guests)}
      videos={{ host: dark, guests: { ilya: bright } }}
      waiting={null}
    />
  </Phone>
)

/**
 * `satisfies` checks the entries against `Gallery` while keeping their exact keys in the type.
 */
export default {
  marks: (
    <div style={{ display: 'flex', flexWrap: 'wrap', gap: 16, alignItems: 'center', padding: 16 }}>
      <LiveBadge />
      <LiveBadge isSmall />
      <LivePill icon={Eye} label="Viewers: 1200" text="1.2K" />
      <LivePill icon={MicOff} label="The microphone is off" />
      <LivePill label="Participants" text="On air: 3" opens onClick={nothing} />
      <LivePill tone="red" label="End" text="End" onClick={nothing} />
      <LiveFaces people={[mira]} size={36} />
      <LiveFaces people={[mira, ilya]} size={36} />
      <LiveFaces people={[mira, ...everybody]} size={36} />
      <LiveRingAvatar user={mira} size={61} />
      <LiveRingAvatar user={ilya} second={mira} size={80} />
    </div>
  ),
  'a dot that explains itself': (
    <Phone height={420}>
      <div style={{ padding: 24 }}>
        <LiveAirBadge as="host" isMe />
      </div>
    </Phone>
  ),
  'on stage alone': stage(0),
  'with one guest': stage(1),
  'with two': stage(2),
  'with three': stage(3),
  'with four': stage(4),
  turned: stage(2, 200),
  small: (
    <div style={{ position: 'relative', height: 420 }}>
      <PipRoom>
        <PipTile
          title="Mira Holm"
          view={
            <LiveStage
              hostId="mira"
              guests={everybody.slice(0, 2)}
              videos={{ host: dark, guests: { ilya: bright } }}
              waiting={null}
              isCompact
            />
          }
          open={nothing}
          close={nothing}
          closeAs="leaveAir"
          microphone={{ isOn: true, toggle: nothing }}
          camera={{ isOn: false, toggle: nothing }}
        />
      </PipRoom>
    </div>
  ),
} satisfies Gallery
