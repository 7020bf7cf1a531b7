import type { ReactNode, Ref } from 'react'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { usePage } from '@/platform/navigation/use_page'
import styles from './shared_card.module.css'

interface SharedCardProps {
  /** Names the card for a screen reader. */
  label: string
  author: UserSummary
  text?: string | undefined
  /** Where a tap on any part of the card leads. */
  location: string
  /** The button that takes the taps, above the picture. */
  ref?: Ref<HTMLButtonElement>
  /** The picture of the card, which fills a square. */
  children: ReactNode
}

/** Something of another part of the app inside of a message. */
export function SharedCard({ label, author, text, location, ref, children }: SharedCardProps) {
  const { nav } = usePage()
  return (
    <div className={styles.card}>
      <p className={styles.author}>
        <UserNameSpan user={author} text={author.username} />
      </p>
      <div className={styles.picture}>{children}</div>
      {text && <p className={styles.text}>{text}</p>}
      <button ref={ref} type="button" aria-label={label} onClick={() => void nav.push(location)} />
    </div>
  )
}

/** In place of a card that is still loading: what follows does not move when the card comes. */
export const SharedCardSkeleton = () => (
  <div className={styles.card} aria-hidden="true">
    <p className={styles.author}>{'\u00a0'}</p>
    <div className={styles.picture} />
  </div>
)

export const Gone = ({ children }: { children: string }) => <p className={styles.gone}>{children}</p>
