/*
 * Fills the space below a profile's header with an icon and a short text. One component explains
 * why nothing can be seen, the other stands where the posts go. Neither decides whether it belongs
 * on the page; that is up to whoever renders them.
 */
import { Ban, Grid3x3, Lock } from 'lucide-react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Profile } from '../domain/profile'
import styles from './profile_content.module.css'

const contentTexts = texts({
  en: {
    blocked: 'You blocked this person',
    blockedMeans: "You can't see or message each other",
    private: 'Private account',
    privateMeans: 'Follow to see their posts and stories',
    noPosts: 'No posts yet',
    posts: 'Posts will appear here soon',
  },
  ru: {
    blocked: 'Вы заблокировали этого человека',
    blockedMeans: 'Вы не видите друг друга и не можете друг другу написать',
    private: 'Закрытый аккаунт',
    privateMeans: 'Подпишитесь, чтобы видеть публикации и истории',
    noPosts: 'Публикаций пока нет',
    posts: 'Скоро здесь появятся публикации',
  },
})

/** What stands below the header in place of the posts. */
export function ProfileNotice({ isBlocked }: { isBlocked: boolean }) {
  const t = useTexts(contentTexts)
  // Anything but a block is taken for a private account, so this should be rendered only in one of
  // those two cases.
  const Icon = isBlocked ? Ban : Lock
  return (
    <section className={styles.content}>
      <Icon className={styles.sign} aria-hidden="true" />
      <h3>{isBlocked ? t.blocked : t.private}</h3>
      <p>{isBlocked ? t.blockedMeans : t.privateMeans}</p>
    </section>
  )
}

/** The place of the posts. */
export function ProfilePosts({ counts }: Pick<Profile, 'counts'>) {
  const t = useTexts(contentTexts)
  // The posts themselves are not listed: a count of 0 says there are none, any other number that
  // they will appear later.
  return (
    <section className={styles.content}>
      <Grid3x3 className={styles.quietSign} aria-hidden="true" />
      <p>{counts.posts === 0 ? t.noPosts : t.posts}</p>
    </section>
  )
}
