/*
 * Shows the gift track at levels 0 to 4, filled from a fifth to the whole, and the goal in three
 * states, each in a phone frame. Leaving out `next` hides the bar and the points still to go, as
 * on the highest level.
 */
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import type { GiftProgress } from '../domain/gift_delivery'
import { LiveGiftGoal } from './gift_goal'
import { GiftTrack } from './gift_track'

const goal = (progress: GiftProgress) => (
  <Phone height={140}>
    <div style={{ padding: 16 }}>
      <LiveGiftGoal progress={progress} />
    </div>
  </Phone>
)

export default {
  'the way to each level': (
    <div style={{ display: 'grid', gap: 16, width: 260, padding: 16 }}>
      {[0, 1, 2, 3, 4].map(level => (
        <GiftTrack key={level} level={level} value={(level + 1) / 5} label={`Level ${level}`} />
      ))}
    </div>
  ),
  'before the first level': goal({ points: 120, level: 0, canPromote: true, next: 500 }),
  'on the highest level': goal({ points: 31_000, level: 4, canPromote: true }),
  'in a private stream': goal({ points: 120, level: 0, canPromote: false }),
} satisfies Gallery
