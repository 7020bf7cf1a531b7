import { Ellipsis } from 'lucide-react'
import { type ReactNode, useRef } from 'react'
import { KeyWay } from '@/app/widgets/long_press/key_way'
import { useLongPress } from '@/app/widgets/long_press/use_long_press'
import { VerifiedMark } from '@/features/people/presentation/verified_badge'
import styles from './story_circle.module.css'

interface StoryCircleProps {
  label: ReactNode
  /** What a tap on the circle does, for who cannot see it. */
  title: string
  isVerified?: boolean
  avatar: ReactNode
  /** Absent while there is nothing to open yet. */
  onClick?: (() => void) | undefined
  /** What a tap on the label does; when left out, the same as one on the circle. */
  onLabelClick?: () => void
  /** What a finger gets by resting on the circle. */
  menu?: { label: string; open: () => void }
}

/** One circle of a row: somebody with stories, somebody on air, or a highlight. */
export function StoryCircle({
  label,
  title,
  isVerified,
  avatar,
  onClick,
  onLabelClick,
  menu,
}: StoryCircleProps) {
  const circle = useRef<HTMLDivElement>(null)
  useLongPress(circle, menu?.open ?? null)
  return (
    <div ref={circle} className={styles.circle}>
      <button
        type="button"
        className={styles.picture}
        aria-label={title}
        disabled={!onClick}
        onClick={onClick}
      >
        {avatar}
        {isVerified && (
          <span className={styles.verified}>
            <VerifiedMark size={12} />
          </span>
        )}
      </button>
      {menu && <KeyWay icon={Ellipsis} label={menu.label} onClick={menu.open} />}
      <button
        type="button"
        className={styles.label}
        tabIndex={onLabelClick ? 0 : -1}
        aria-hidden={!onLabelClick}
        disabled={!(onLabelClick ?? onClick)}
        onClick={onLabelClick ?? onClick}
      >
        <span>{label}</span>
      </button>
    </div>
  )
}
