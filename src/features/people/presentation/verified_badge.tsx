import { BadgeCheck } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { usePage } from '@/platform/navigation/use_page'
import styles from './verified_badge.module.css'

const badgeTexts = texts({
  en: {
    verified: 'Verified profile',
    confirmed: 'The Tavo team has confirmed that this profile represents a real person.',
    how: 'You can earn a badge too',
    earn: 'Share your moments, take part in the community and treat others with respect. The Tavo team recognises active members who help the community grow and follow its rules.',
    rule: 'The Tavo team awards this badge. It is not granted automatically for a number of posts or likes.',
    gotIt: 'Got it',
  },
  ru: {
    verified: 'Подтверждённый профиль',
    confirmed: 'Команда Tavo подтвердила, что этот профиль представляет реального человека.',
    how: 'Вы тоже можете получить галочку',
    earn: 'Делитесь своими моментами, участвуйте в жизни сообщества и общайтесь уважительно. Команда Tavo отмечает активных участников, которые развивают сообщество и соблюдают его правила.',
    rule: 'Галочку назначает команда Tavo. Она не выдаётся автоматически за количество публикаций или лайков.',
    gotIt: 'Понятно',
  },
})

interface BadgeProps {
  /** In pixels; it grows with the member's text size. */
  size: number
}

export function VerifiedMark({ size }: BadgeProps) {
  const t = useTexts(badgeTexts)
  return <BadgeCheck size={rem(size)} color="var(--accent)" role="img" aria-label={t.verified} />
}

/** The mark as a button that explains it. */
export function VerifiedBadge({ size }: BadgeProps) {
  const t = useTexts(badgeTexts)
  const { showAppSheet } = useDialogs()
  return (
    <button
      type="button"
      className={styles.badge}
      data-touch-target
      title={t.verified}
      aria-label={t.verified}
      onClick={() => showAppSheet(close => <VerifiedProfileInfo close={close} />)}
    >
      <BadgeCheck size={rem(size)} aria-hidden="true" />
    </button>
  )
}

export function VerifiedProfileInfo({ close }: { close: () => void }) {
  const t = useTexts(badgeTexts)
  const { page } = usePage()
  return (
    <div className={styles.info}>
      <BadgeCheck size={40} color="var(--accent)" aria-hidden="true" />
      <h2 id={page.titleId}>{t.verified}</h2>
      <p>{t.confirmed}</p>
      <h3>{t.how}</h3>
      <p>{t.earn}</p>
      <small>{t.rule}</small>
      <Button onClick={close}>{t.gotIt}</Button>
    </div>
  )
}

const rem = (pixels: number) => `${pixels / 16}rem`
