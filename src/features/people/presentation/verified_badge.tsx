/*
 * Shows the verified mark in two forms: a plain labelled icon for running text, and a button that
 * opens a dialog explaining it. A press opens a popup through the page's navigation, and the
 * dialog's one button closes that same popup by the handle it was opened with. All wording comes
 * from one English and Russian table, so the icon's label and the dialog's title stay alike.
 */
import { BadgeCheck } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { Dialog } from '@/app/widgets/dialogs/dialog'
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

/**
 * Not a button, so it can stand in a sentence or beside a link. The icon carries the label itself,
 * as no element around it here names it.
 */
export function VerifiedMark({ size }: BadgeProps) {
  const t = useTexts(badgeTexts)
  return <BadgeCheck size={rem(size)} className={styles.mark} role="img" aria-label={t.verified} />
}

/** The mark as a button that explains it. */
export function VerifiedBadge({ size }: BadgeProps) {
  const t = useTexts(badgeTexts)
  const { nav } = usePage()
  return (
    <button
      type="button"
      className={styles.badge}
      data-touch-target
      title={t.verified}
      aria-label={t.verified}
      onClick={() => nav.open('popup', dialog => <VerifiedProfileInfo close={() => nav.close(dialog)} />)}
    >
      <BadgeCheck size={rem(size)} aria-hidden="true" />
    </button>
  )
}

export function VerifiedProfileInfo({ close }: { close: () => void }) {
  const t = useTexts(badgeTexts)
  const message = (
    <>
      {t.confirmed}
      <h3 className={styles.heading}>{t.how}</h3>
      {t.earn}
      <small className={styles.rule}>{t.rule}</small>
    </>
  )
  return (
    <Dialog icon={LargeMark} title={t.verified} message={message}>
      <Button kind="text" onClick={close}>
        {t.gotIt}
      </Button>
    </Dialog>
  )
}

/**
 * A fixed 40 pixels, unlike the marks beside names. Hidden from screen readers because the
 * dialog's title already says the same.
 */
const LargeMark = () => <BadgeCheck size={40} aria-hidden="true" />

/**
 * Counts 16 pixels as one rem: 14 gives 0.875rem, which follows the root font size.
 */
const rem = (pixels: number) => `${pixels / 16}rem`
