import { BadgeCheck } from 'lucide-react'
import type { CSSProperties } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '../domain/user_summary'
import styles from './user_name.module.css'

const nameTexts = texts({
  en: { verified: 'Verified profile' },
  ru: { verified: 'Подтверждённый профиль' },
})

/** A member's name inside of a sentence. */
export function UserNameSpan({ user, badgeSize = 14 }: { user: UserSummary; badgeSize?: number }) {
  const t = useTexts(nameTexts)
  if (!user.isVerified) return user.displayName
  return (
    <span className={styles.verified} style={{ '--badge': `${badgeSize}px` } as CSSProperties}>
      {user.displayName}
      <BadgeCheck size={badgeSize} role="img" aria-label={t.verified} />
    </span>
  )
}
