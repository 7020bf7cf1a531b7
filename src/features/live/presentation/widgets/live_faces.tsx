import type { CSSProperties } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import type { UserSummary } from '@/features/people/domain/user_summary'
import styles from './live_widgets.module.css'

/** The avatars of those on stage, one over the other: the more there are, the closer they lie. */
export const LiveFaces = ({ people, size }: { people: readonly UserSummary[]; size: number }) => (
  <span
    className={styles.faces}
    style={{ '--face': `${size}px`, '--hidden': people.length > 3 ? 0.55 : 0.38 } as CSSProperties}
  >
    {people.map(each => (
      <UserAvatar key={each.id} user={each} size={size} />
    ))}
  </span>
)
