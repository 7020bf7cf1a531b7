import { useEffect, useState } from 'react'
import { PremiumCommentFrame } from '@/app/widgets/avatar/premium_comment_frame'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { after } from '@/platform/time/timers'
import type { UserSummary } from '../domain/user_summary'
import styles from './comment_preview.module.css'
import { useOpenProfile } from './open_profile'

interface PreviewedComment {
  readonly id: string
  readonly author: UserSummary
  readonly text: string
}

interface CommentPreviewProps {
  /** Absent while the comments load. */
  comments: readonly PreviewedComment[] | undefined
  /** While this is false, no further comment appears. */
  isActive: boolean
  /** The colour behind the words. */
  color?: string
}

/** In milliseconds; the style sheet lets each comment leave at the end of this time. */
const displayTime = 2000
const most = 2

/** Two of the latest comments, each for a moment. */
export function CommentPreview({ comments, isActive, color }: CommentPreviewProps) {
  const openProfile = useOpenProfile()
  /** The comments still to come; undefined before the first has shown. */
  const [waiting, setWaiting] = useState<readonly PreviewedComment[]>()
  const [shown, setShown] = useState<PreviewedComment>()

  // When one of the chosen comments was deleted, none is shown any more.
  const chosen = shown ? [shown, ...(waiting ?? [])] : (waiting ?? [])
  if (chosen.some(({ id }) => !comments?.some(each => each.id === id))) {
    setWaiting([])
    setShown(undefined)
  } else if (!shown && isActive && comments?.length) {
    const [next, ...rest] = waiting ?? someOf(comments)
    if (next) {
      setWaiting(rest)
      setShown(next)
    }
  }
  const shownId = shown?.id
  useEffect(() => {
    if (shownId !== undefined) return after(displayTime, () => setShown(undefined))
    return undefined
  }, [shownId])

  if (!shown) return null
  const { id, author, text } = shown
  return (
    <div className={styles.preview}>
      <button key={id} type="button" className={styles.comment} onClick={() => openProfile(author)}>
        <PremiumCommentFrame color={author.commentHighlight}>
          <span className={styles.bubble} style={{ background: color }}>
            <UserAvatar user={author} size={32} />
            <span className={styles.text}>
              {author.displayName}: {text}
            </span>
          </span>
        </PremiumCommentFrame>
      </button>
    </div>
  )
}

function someOf<T>(all: readonly T[]): readonly T[] {
  const left = [...all]
  return Array.from(
    { length: Math.min(most, left.length) },
    () => left.splice(Math.floor(Math.random() * left.length), 1)[0]!,
  )
}
