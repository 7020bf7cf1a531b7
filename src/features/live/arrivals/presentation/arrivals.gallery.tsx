/*
 * Shows the arrival without an effect first, then with each effect in turn, one below the other.
 * Three sample people alternate by index, so the fourth row has the same person as the first.
 */
import { liveArrivalEffects } from '@/features/people/domain/live_arrival_effect'
import type { Gallery } from '@/gallery/gallery'
import { people } from '@/gallery/samples'
import { LiveArrivalAnimation } from './live_arrival_animation'

const { mira, ilya, long } = people

export default {
  'who comes to a stream': (
    <div style={{ display: 'grid', gap: 8 }}>
      {[undefined, ...liveArrivalEffects].map((effect, i) => (
        <div key={effect ?? 'plain'} style={{ position: 'relative', height: 96, background: '#446' }}>
          <LiveArrivalAnimation user={[ilya, mira, long][i % 3]!} effect={effect} />
        </div>
      ))}
    </div>
  ),
} satisfies Gallery
