/*
 * Explains why a profile shows no posts. The single flag picks icon, heading and explanation
 * together, so they can't contradict each other. Whatever isn't a block is presented as a private
 * account, so this belongs only where the content is hidden.
 */
import { Ban, Lock } from 'lucide-react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './profile_notice.module.css'

const noticeTexts = texts({
  en: {
    blocked: 'You blocked this person',
    blockedMeans: "You can't see or message each other",
    private: 'Private account',
    privateMeans: 'Follow to see their posts and stories',
  },
  ru: {
    blocked: 'Вы заблокировали этого человека',
    blockedMeans: 'Вы не видите друг друга и не можете друг другу написать',
    private: 'Закрытый аккаунт',
    privateMeans: 'Подпишитесь, чтобы видеть публикации и истории',
  },
})

/** What stands below the header in place of the posts. */
export function ProfileNotice({ isBlocked }: { isBlocked: boolean }) {
  const t = useTexts(noticeTexts)
  // The capital letter matters: JSX would take a lower-case name for an HTML element.
  const Icon = isBlocked ? Ban : Lock
  return (
    <section className={styles.notice}>
      <Icon className={styles.sign} aria-hidden="true" />
      <h3>{isBlocked ? t.blocked : t.private}</h3>
      <p>{isBlocked ? t.blockedMeans : t.privateMeans}</p>
    </section>
  )
}
