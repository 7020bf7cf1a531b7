/*
 * Shows the comments of one story in a sheet, with a box to write one and a button to remove those
 * the member may remove. A new comment goes from the kept words into the outbox, and the shown
 * list can mark it as waiting until it is sent. Removing therefore has two ways, depending on
 * whether the comment still lies in the outbox. The sheet also listens to the story events, and
 * closes when the story is gone.
 */
import { Trash2 } from 'lucide-react'
import { useCallback, useEffect } from 'react'
import { PremiumCommentFrame } from '@/app/widgets/avatar/premium_comment_frame'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { IconButton } from '@/app/widgets/button/icon_button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { CommentBox } from '@/app/widgets/fields/comment_box'
import { LongText } from '@/app/widgets/layout/long_text'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import { isMissing } from '@/core/network/api_exception'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { timeOrderedId } from '@/core/time_ordered_id'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { useMember } from '@/features/people/presentation/use_member'
import { UserName } from '@/features/people/presentation/user_name'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { Story } from '../../domain/story'
import { storyLimitsProvider } from '../../domain/story_limits'
import type { StoryComment } from '../../domain/story_talk'
import { storyEventsProvider } from '../story_actions'
import styles from './story_comments.module.css'
import { storyCommentsProvider, storyTalkProvider } from './story_talk'
import { shownStoryCommentsProvider, storyCommentParcels, storyCommentWordsProvider } from './story_words'

const commentsTexts = texts({
  en: {
    title: 'Comments',
    none: 'No comments yet — be the first to comment',
    hint: 'Comment for viewers…',
    delete: 'Delete comment?',
    sending: 'Sending…',
  },
  ru: {
    title: 'Комментарии',
    none: 'Комментариев пока нет\u00a0— напишите первым',
    hint: 'Комментарий для зрителей…',
    delete: 'Удалить комментарий?',
    sending: 'Отправляется…',
  },
})

/** The content of a sheet: what people say under a story, and where to join in. */
export function StoryComments({ story: { id, own, author } }: { story: Story }) {
  const t = useTexts(commentsTexts)
  const { commentMax } = useWatch(storyLimitsProvider)
  const talk = useWatch(storyTalkProvider)
  const myId = useWatch(sessionUserIdProvider)
  const words = useOperations(storyCommentWordsProvider(id))
  const { text } = useWatch(storyCommentWordsProvider(id))
  const scope = useScope()
  const outbox = useWatch(ownOutboxProvider)
  // The parcel gets its id here, before anything is sent. remove later looks in the outbox for a
  // parcel with the id of the comment.
  const send = () =>
    words.send(({ text }) =>
      outbox.add(
        storyCommentParcels,
        {
          ...{ storyId: id, authorId: author.id, text: text.trim() },
          page: scope.read(navigationLocationProvider),
        },
        { id: timeOrderedId() },
      ),
    )
  // The list comes from the shown comments, while the controller given to PagedView below is that
  // of storyCommentsProvider.
  const comments = useWatch(shownStoryCommentsProvider(id))
  useEndWithStory(id, comments.error)
  const isOwn = own !== undefined
  const remove = useCallback(
    (commentId: string) => {
      // Looked up when the button is pressed, not when the row is drawn. A comment still in the
      // outbox is withdrawn there; one that has left it has to be deleted through talk.
      const isWaiting = outbox.state.some(each => each.id === commentId)
      return isWaiting ? outbox.withdraw(commentId) : talk.delete(id, commentId)
    },
    [outbox, talk, id],
  )
  // The author of the story may remove every comment, others only their own: under a story of
  // Anna's, Anna can remove what Boris wrote, but Boris cannot remove hers. Typing in the box
  // draws this component again, and useCallback keeps the row function the same meanwhile.
  const row = useCallback(
    (comment: StoryComment) => (
      <Comment
        comment={comment}
        remove={isOwn || comment.author.id === myId ? () => remove(comment.id) : undefined}
      />
    ),
    [remove, isOwn, myId],
  )
  // A blank text gives onSend null instead of a function, so three spaces cannot be sent.
  return (
    <>
      <AppSheetHeader title={t.title} />
      <PagedView
        state={comments}
        controller={useOperations(storyCommentsProvider(id))}
        row={row}
        empty={<EmptyHint text={t.none} />}
      />
      <CommentBox
        ref={null}
        hint={t.hint}
        value={text}
        onChanged={words.write}
        maxLength={commentMax}
        counts
        onSend={text.trim() === '' ? null : send}
      />
    </>
  )
}

/** Closes the sheet once there is no such story for the member any more, whoever finds out. `error`: that of its comments. */
function useEndWithStory(id: string, error: unknown) {
  const { nav, page } = usePage()
  const events = useWatch(storyEventsProvider)
  // Stands before the effect that tells, so this sheet already listens when its own comments turn
  // out to be missing, and closes through the same event as for a deletion elsewhere. What listen
  // returns stops the listening on cleanup.
  useEffect(
    () => events.listen(({ kind, story }) => kind === 'deleted' && story.id === id && nav.dismiss(page)),
    [events, id, nav, page],
  )
  // Only an error that means "not there" ends the sheet; after other errors it stays open.
  const isGone = isMissing(error)
  useEffect(() => {
    // The event carries nothing of the story but its id, so a listener cannot count on more for
    // this kind.
    if (isGone) events.tell({ kind: 'deleted', story: { id } })
  }, [isGone, events, id])
}

interface CommentProps {
  comment: StoryComment
  /**
   * Undefined where the member may not remove the comment; the button is then not drawn.
   */
  remove: (() => Promise<void>) | undefined
}

function Comment({ comment: { author: writer, text, isWaiting }, remove }: CommentProps) {
  const t = useTexts(commentsTexts)
  // Name, picture and highlight colour are taken from what useMember returns, not straight from
  // the comment.
  const author = useMember(writer)
  const openProfile = useOpenProfile()
  const highlight = author.commentHighlight
  // data-framed is either true or absent: React would write a false as the text "false", and a
  // style for [data-framed] would still apply.
  return (
    <article
      className={styles.comment}
      data-framed={highlight !== undefined || undefined}
      data-waiting={isWaiting}
    >
      <PremiumCommentFrame color={highlight}>
        <div className={styles.row}>
          <button type="button" aria-hidden="true" tabIndex={-1} onClick={() => openProfile(author)}>
            <UserAvatar user={author} size={40} />
          </button>
          <div className={styles.words}>
            <UserName user={author} text={author.displayName} />
            <LongText words={text} lines={12} />
            {isWaiting && <small>{t.sending}</small>}
          </div>
          {remove && <IconButton icon={Trash2} size={18} label={t.delete} onClick={remove} />}
        </div>
      </PremiumCommentFrame>
    </article>
  )
}
