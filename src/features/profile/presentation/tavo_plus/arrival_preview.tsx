/*
 * Plays the arrival animation for the chosen effect, with a button that plays it again. The button
 * only raises a counter, and the counter is the key of the animation.
 */
import { RotateCcw } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { LiveArrivalAnimation } from '@/features/live/arrivals/presentation/live_arrival_animation'
import type { LiveArrivalEffect } from '@/features/people/domain/live_arrival_effect'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { prefersStillness } from '@/platform/screen/motion'
import styles from './tavo_plus_settings.module.css'

const previewTexts = texts({
  en: { preview: 'Preview', replay: 'Replay' },
  ru: { preview: 'Предпросмотр', replay: 'Повторить' },
})

/** How the member will come to a stream. */
export function ArrivalPreview({ user, effect }: { user: UserSummary; effect: LiveArrivalEffect }) {
  const t = useTexts(previewTexts)
  // A new key makes React drop the old animation and mount a fresh one, so going from 0 to 1
  // starts it from the beginning. Without the key, a press would render the same instance with the
  // same props.
  const [replays, setReplays] = useState(0)
  // A member who prefers stillness gets no replay button, while LiveArrivalAnimation is rendered
  // either way.
  return (
    <section className={styles.arrival}>
      <header>
        <h3>{t.preview}</h3>
        {!prefersStillness() && (
          <Button
            kind="text"
            compact
            icon={<RotateCcw size={18} aria-hidden="true" />}
            onClick={() => setReplays(replays + 1)}
          >
            {t.replay}
          </Button>
        )}
      </header>
      <div className={styles.entrance}>
        <LiveArrivalAnimation key={replays} user={user} effect={effect} />
      </div>
    </section>
  )
}
