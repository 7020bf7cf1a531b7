import { present } from '@/core/json'
import { ownOutboxProvider, watchWaiting } from '@/core/outbox/own_outbox'
import { myAccountProvider } from '@/features/people/presentation/my_account'
import { family } from '@/platform/container/container'
import { commentEventsProvider } from '../../data/comment_events'
import type { Comment } from '../../domain/comment'
import { commentParcels, commentWordsProvider } from './comment_parcels'

/** The field under a post. */
export const commentFieldProvider = family('commentField', (ref, postId: string) => {
  const outbox = ref.watch(ownOutboxProvider)
  const words = ref.watch(commentWordsProvider(postId).controller)
  ref.onDispose(
    ref.watch(commentEventsProvider).listen(event => {
      if (event.kind === 'removed' && event.id === words.state.answers?.id) words.answer(undefined)
    }),
  )
  return {
    answer: ({ id, author, parentId: under }: Comment) =>
      words.answer(present({ id, name: author.username ?? author.displayName, under })),
    stopAnswering: () => words.answer(undefined),
    write: words.write,
    send: () =>
      words.send(({ text, answers: replyTo }) =>
        outbox.add(commentParcels, { postId, text: text.trim(), replyTo }),
      ),
  }
})

/** What the member has written and the service doesn't have yet, as comments. */
export const waitingCommentsProvider = family(
  'waitingComments',
  (ref, postId: string): readonly Comment[] => {
    const waiting = watchWaiting(ref, commentParcels)?.filter(({ content }) => content.postId === postId)
    const { value: author } = ref.watch(myAccountProvider)
    if (!author || !waiting?.length) return []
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
