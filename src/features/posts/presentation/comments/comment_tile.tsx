/*
 * Draws one comment with its author, words, age and heart, and opens an action sheet when it is
 * long pressed. The comment passed in decides what is on offer: while it waits to be sent, it
 * shows a sending note in place of age and reply button, and an empty place for the heart. The
 * heart and the deletion of a sent comment go through the same comment actions, wrapped in
 * runUserAction. Deleting a waiting one goes to the outbox instead.
 */
import { Copy, Heart, Trash2 } from 'lucide-react'
import { useRef } from 'react'
import { PremiumCommentFrame } from '@/app/widgets/avatar/premium_comment_frame'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import type { SheetAction } from '@/app/widgets/dialogs/action_sheet'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { LongText } from '@/app/widgets/layout/long_text'
import { useLongPress } from '@/app/widgets/long_press/use_long_press'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { tavoPlusTones } from '@/core/appearance/tavo_plus_color'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useUserActions } from '@/core/errors/react'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { useReport } from '@/features/moderation/presentation/use_report'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { useMember } from '@/features/people/presentation/use_member'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { useOperations, useWatch } from '@/platform/container/react'
import { copyText } from '@/platform/files/clipboard'
import { usePage } from '@/platform/navigation/use_page'
import type { Comment } from '../../domain/comment'
import { commentLikesLocation } from '../../posts_locations'
import { commentActionsProvider } from './comment_actions'
import styles from './comment_tile.module.css'

const tileTexts = texts({
  en: {
    sending: 'Sending…',
    reply: 'Reply',
    like: 'Like',
    unlike: 'Unlike',
    likes: 'Likes',
    more: 'More',
    copy: 'Copy',
    delete: 'Delete',
    deleteTitle: 'Delete comment?',
    withReplies: 'Its replies will be deleted too.',
  },
  ru: {
    sending: 'Отправляется…',
    reply: 'Ответить',
    like: 'Нравится',
    unlike: 'Убрать лайк',
    likes: 'Отметки «Нравится»',
    more: 'Ещё',
    copy: 'Копировать',
    delete: 'Удалить',
    deleteTitle: 'Удалить комментарий?',
    withReplies: 'Ответы на него тоже удалятся.',
  },
})

interface CommentTileProps {
  comment: Comment
  /**
   * Called from the reply button, which a waiting comment does not have, so the comment handed
   * over is one that is no longer waiting.
   */
  onReply: (comment: Comment) => void
}

/** A comment, or a reply to one. What else can be done with it, a long press tells. */
export function CommentTile({ comment, onReply }: CommentTileProps) {
  const t = useTexts(tileTexts)
  const l10n = useLocalizations()
  const openProfile = useOpenProfile()
  const tile = useRef<HTMLElement>(null)
  // The menu's handler is made anew on each render, so its entries fit the comment as it was last
  // drawn.
  useLongPress(tile, useCommentMenu(comment))
  const { text, createdAt, parentId, isWaiting } = comment
  const author = useMember(comment.author)
  // Decides three things together: the frame's colour, the data-framed mark on the row and the
  // tone of the name. When it is undefined, the mark is left out and the name gets no colour of
  // its own.
  const highlight = author.commentHighlight
  return (
    <article
      ref={tile}
      className={styles.tile}
      data-reply={parentId !== undefined || undefined}
      data-waiting={isWaiting}
    >
      <PremiumCommentFrame color={highlight}>
        {/* Not the article: read aloud, that has no words of its own. */}
        <div className={styles.row} data-stop data-framed={highlight !== undefined || undefined}>
          <button
            type="button"
            className={styles.face}
            aria-hidden="true"
            tabIndex={-1}
            onClick={() => openProfile(author)}
          >
            <UserAvatar user={author} size={32} />
          </button>
          <div className={styles.words}>
            <LongText words={`${author.username} ${text}`} lines={12}>
              <b style={highlight && { color: tavoPlusTones[highlight].light }}>
                <UserNameSpan user={author} text={author.username} isLink />
              </b>{' '}
              <span>{text}</span>
            </LongText>
            <div className={styles.below}>
              {isWaiting ? (
                t.sending
              ) : (
                <>
                  <time dateTime={createdAt.toISOString()}>
                    <span aria-hidden="true">{l10n.formatShortAge(createdAt)}</span>
                    {/* Aloud, "5m" would be a length. */}
                    <Spoken>{l10n.formatDateTime(createdAt)}</Spoken>
                  </time>
                  <button type="button" data-touch-target onClick={() => onReply(comment)}>
                    {t.reply}
                  </button>
                </>
              )}
            </div>
          </div>
          {/* The words have their place from the start: none moves when the heart comes. */}
          {isWaiting ? <div className={styles.reactions} /> : <CommentReactions comment={comment} />}
        </div>
      </PremiumCommentFrame>
    </article>
  )
}

/**
 * Stands apart from the tile so that a waiting comment, for which it is not mounted, watches no
 * hearts. Both the pressed state and the number come from the comment with the member's unsettled
 * wish laid over it.
 */
function CommentReactions({ comment }: { comment: Comment }) {
  const t = useTexts(tileTexts)
  const l10n = useLocalizations()
  const { nav } = usePage()
  const { runUserAction } = useUserActions()
  const actions = useOperations(commentActionsProvider)
  // Selects this comment's entry alone. Undefined means that no wish is pending, while false is a
  // wish to take the like back, so the next line needs ?? and not ||.
  const wish = useWatch(commentActionsProvider, hearts => hearts.get(comment.id))
  const liked = wish ?? comment.liked
  // Takes the comment's own like out of the count and puts the wished one in. With 3 likes and
  // liked false, a wish of true gives 3 + 1 - 0 = 4. With 3 likes of which one is the member's, a
  // wish of false gives 3 + 0 - 1 = 2. Without a wish the two cancel out. At 0 the button that
  // leads to the likers goes.
  const likesCount = comment.likesCount + Number(liked) - Number(comment.liked)
  return (
    <div className={styles.reactions}>
      <button
        type="button"
        className={styles.heart}
        aria-pressed={liked}
        aria-label={t.like}
        title={liked ? t.unlike : t.like}
        onClick={() => void runUserAction(() => actions.toggleLike(comment))}
      >
        <Heart aria-hidden="true" />
      </button>
      {likesCount > 0 && (
        <button
          type="button"
          className={styles.likers}
          aria-label={`${t.likes}: ${l10n.formatCount(likesCount)}`}
          title={`${t.likes}: ${l10n.formatCount(likesCount)}`}
          onClick={() => void nav.push(commentLikesLocation(comment.id))}
        >
          {l10n.formatCompactCount(likesCount)}
        </button>
      )}
    </div>
  )
}

/** Opens what else the member can do with a comment. */
function useCommentMenu(comment: Comment) {
  const t = useTexts(tileTexts)
  const { showActionSheet, showConfirmDialog } = useDialogs()
  const { runUserAction } = useUserActions()
  const actions = useOperations(commentActionsProvider)
  const outbox = useWatch(ownOutboxProvider)
  const report = useReport()
  const isMine = useWatch(sessionUserIdProvider) === comment.author.id
  // An entry's value is the function to run, not its result: nothing happens until the sheet has
  // handed back the chosen one.
  const entries: SheetAction<() => unknown>[] = [
    { icon: Copy, label: t.copy, value: () => copyText(comment.text) },
  ]
  // Asked apart from isMine, since the two are independent: someone else's comment that may be
  // deleted gets both the deletion and the report.
  if (comment.canDelete)
    entries.push({
      icon: Trash2,
      label: t.delete,
      destructive: true,
      value: async () => {
        // A waiting comment is taken back from the outbox, which knows it by this same id, and
        // without the question that a sent one gets.
        if (comment.isWaiting) return outbox.withdraw(comment.id)
        // With no replies the message key is left out altogether, so the dialog is given just a
        // title and a button. One reply is enough to bring the warning.
        const message = comment.repliesCount > 0 ? { message: t.withReplies } : {}
        if (await showConfirmDialog({ title: t.deleteTitle, confirm: t.delete, ...message }))
          await actions.delete(comment)
      },
    })
  // Added last, so it stands below the deletion when both are there. The post's id goes along as
  // context, because the comment's id alone does not name the post.
  if (!isMine) entries.push(report({ target: 'comment', id: comment.id, contextId: comment.postId }))
  return async () => {
    // The sheet yields the chosen function, or something falsy when nothing was chosen, and then
    // nothing runs. Running it inside runUserAction covers copying, deleting and reporting alike.
    const act = await showActionSheet(t.more, entries)
    if (act) await runUserAction(act)
  }
}
