/*
 * Turns what a member writes under a post into a parcel for the outbox, and lists the parcels that
 * still wait there as comments. The field takes its words from their own controller, `put` hands
 * them to the outbox, and the second provider reads the same parcels back for one post. Which
 * comment is being answered is part of the words' state, so the field and the listener for removed
 * comments work on one value.
 */
import { present } from '@/core/json'
import { ownOutboxProvider, waitingOf, watchWaiting } from '@/core/outbox/own_outbox'
import type { Parcel } from '@/core/outbox/parcel'
import { myAccountProvider } from '@/features/people/presentation/my_account'
import { family } from '@/platform/container/container'
import { commentEventsProvider } from '../../data/comment_events'
import type { Comment, NewComment } from '../../domain/comment'
import { commentParcels, commentWordsProvider } from './comment_parcels'

/** The field under a post. */
export const commentFieldProvider = family('commentField', (ref, postId: string) => {
  const outbox = ref.watch(ownOutboxProvider)
  const words = ref.watch(commentWordsProvider(postId).controller)
  ref.onDispose(
    ref.watch(commentEventsProvider).listen(event => {
      // A comment that goes away while it is being answered takes only the answer's target with
      // it.
      if (event.kind === 'removed' && event.id === words.state.answers?.id) words.answer(undefined)
    }),
  )
  const put = async (comment: NewComment) => {
    // Two new comments that answer nothing match as well, since both ids are then undefined.
    const isSame = ({ content }: Parcel<NewComment>) =>
      content.postId === postId &&
      content.text === comment.text &&
      content.replyTo?.id === comment.replyTo?.id
    if (!waitingOf(commentParcels, outbox.state).some(isSame)) return outbox.add(commentParcels, comment)
    // Whoever says the same again while it still waits is in doubt about it, and means one comment.
    outbox.hurry()
  }
  return {
    answer: ({ id, author, parentId: under }: Comment) =>
      words.answer(present({ id, name: author.username ?? author.displayName, under })),
    stopAnswering: () => words.answer(undefined),
    write: words.write,
    // Trimming comes before the comparison in `put`, so "Hi " sent after a waiting "Hi" counts as
    // the same.
    send: () => words.send(({ text, answers: replyTo }) => put({ postId, text: text.trim(), replyTo })),
  }
})

/** What the member has written and the service doesn't have yet, as comments. */
export const waitingCommentsProvider = family(
  'waitingComments',
  (ref, postId: string): readonly Comment[] => {
    const waiting = watchWaiting(ref, commentParcels)?.filter(({ content }) => content.postId === postId)
    const { value: author } = ref.watch(myAccountProvider)
    if (!author || !waiting?.length) return []
    // The parent is the thread, not the answered comment: an answer to comment 7 under 3 gets
    // parent 3, and an answer to 3 itself gets 3 too.
    return waiting.map(({ id, sentAt, content: { text, replyTo } }) => ({
      id,
      postId,
      author,
      text,
      createdAt: sentAt,
      canDelete: true,
      likesCount: 0,
      liked: false,
      ...(replyTo && { parentId: replyTo.under ?? replyTo.id }),
      repliesCount: 0,
      isWaiting: true,
    }))
  },
)
