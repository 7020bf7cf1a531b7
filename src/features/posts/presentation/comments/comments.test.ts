/*
 * Runs the comment lists, the comment field, the heart and the deletion against a scripted
 * network, without drawing anything. Each test starts a signed-in phone, feeds it replies chosen
 * by method and path, and compares the rows that come out. Several tests hold back the answer to a
 * sent comment through a stored resolve function, to look at the state in between. The same
 * handler often reads variables that the test changes later, so when a variable is changed matters
 * as much as its value.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { feedbackProvider } from '@/core/errors/feedback'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork, type SentRequest } from '@/platform/http/scripted_network'
import { wait } from '@/platform/time/timers'
import type { Comment } from '../../domain/comment'
import { commentActionsProvider } from './comment_actions'
import {
  type CommentRow,
  commentRowsProvider,
  commentThreadsProvider,
  repliesProvider,
  topCommentsProvider,
} from './comment_lists'
import { commentWordsProvider } from './comment_parcels'
import { commentFieldProvider } from './new_comments'

/**
 * The words are the id unless fields say otherwise. Fields are spread last and so win over the
 * defaults, among them 3 likes, none of them the member's.
 */
const commentOf = (id: string, fields: object = {}) => ({
  id,
  postId: 'p',
  author: { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false },
  text: id,
  createdAt: '2026-01-01T00:00:00.000Z',
  canDelete: true,
  likesCount: 3,
  liked: false,
  parentId: null,
  repliesCount: 0,
  ...fields,
})
const replyOf = (id: string, parentId: string) => commentOf(id, { parentId, repliesCount: undefined })
/**
 * A null cursor says that the list ends here, so one answer is a whole list.
 */
const pageOf = (...items: object[]) => ({ body: { items, nextCursor: null } })
/**
 * Turns a request into the short form that the handlers compare, such as "GET posts/p/comments".
 * The query is dropped, so pages of one list look alike.
 */
const pathOf = ({ method, url }: SentRequest) => `${method} ${new URL(url).pathname.replace('/v1/', '')}`

/**
 * Starts a phone signed in as anna and waits until the session says so. Rows and words come as
 * functions, since they change during a test; what the phone tells the member is gathered in told.
 */
async function phone(reply: (request: string) => Reply | Promise<Reply>) {
  collectReports()
  const network = new ScriptedNetwork(sent => reply(pathOf(sent)))
  const told: string[] = []
  const { scope, session } = startPhone(
    await secretsOf('anna'),
    override(fetchProvider, () => network.fetch),
    override(feedbackProvider, () => ({ show: async text => void told.push(text) })),
  )
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  // The rows and the field are kept subscribed for the whole test, as an open sheet would do.
  for (const shown of [commentRowsProvider('p'), commentFieldProvider('p')]) scope.subscribe(shown, () => {})
  const rows = () => scope.read(commentRowsProvider('p')).value?.items
  const field = scope.read(commentFieldProvider('p'))
  const words = () => scope.read(commentWordsProvider('p'))
  return { scope, actions: scope.read(commentActionsProvider.controller), rows, field, words, told }
}

/**
 * Writes rows as one line: a top comment by its id, a reply in brackets, and the button for more
 * replies as a plus with the number left. "a b (r9) +2" is two comments, one reply under b and two
 * more to ask for.
 */
const show = (rows: readonly CommentRow[] = []) =>
  rows
    .map(row => ('moreOf' in row ? `+${row.remaining}` : row.parentId === undefined ? row.id : `(${row.id})`))
    .join(' ')

test('replies show under their comment: those asked for, and at once what the member writes', async () => {
  // Set when the comment is posted. Until the test calls it, the new reply stays on its way.
  let arrive: ((reply: Reply) => void) | undefined
  const thread = [replyOf('r1', 'b'), replyOf('r2', 'b')]
  const { scope, actions, rows, field } = await phone(request => {
    if (request === 'GET users/me') return { body: { permissions: [], ...commentOf('me').author } }
    if (request === 'POST posts/p/comments') return new Promise(resolve => (arrive = resolve))
    if (request === 'DELETE comments/r1')
      return { body: { postId: 'p', parentId: 'b', postCommentsCount: 4, parentRepliesCount: 2 } }
    // The null count in place of a number is what tells that b itself is gone. The last step of
    // the test rests on it: r9 disappears with b although nobody deleted it.
    if (request === 'DELETE comments/r2')
      return { body: { postId: 'p', parentId: 'b', postCommentsCount: 1, parentRepliesCount: null } }
    if (request === 'GET comments/b/replies') return pageOf(...thread)
    return pageOf(commentOf('a'), commentOf('b', { repliesCount: 2 }))
  })
  await vi.waitFor(() => expect(show(rows())).toBe('a b +2'))

  field.answer(rows()![1] as Comment)
  field.write('hi')
  await field.send()
  // Before the service has answered, the reply stands under b with an id of 36 characters made on
  // the phone, and the two unseen replies still count as 2.
  await vi.waitFor(() => expect(show(rows())).toMatch(/^a b \(.{36}\) \+2$/))
  thread.push(replyOf('r9', 'b'))
  const delivery = { ...replyOf('r9', 'b'), postCommentsCount: 5, parentRepliesCount: 3 }
  // Repeated until the post request has set arrive; before that, the call throws and waitFor tries
  // again.
  await vi.waitFor(() => arrive!({ body: delivery }))
  // The answer says that b has 3 replies. One of them is shown, so 3 - 1 = 2 are left.
  await vi.waitFor(() => expect(show(rows())).toBe('a b (r9) +2'))
  const replies = scope.read(repliesProvider('b').controller)
  // Replies are deleted on another phone, and come back.
  const gone = thread.splice(2)
  await replies.refresh()
  // Without r9 in the refreshed thread no reply is shown, while b still counts 3, so the button
  // offers them all.
  expect(show(rows())).toBe('a b +3')
  thread.push(...gone)
  await replies.refresh()
  expect(show(rows())).toBe('a b (r9) +2')

  scope.read(commentThreadsProvider('p').controller).open('b')
  await vi.waitFor(() => expect(show(rows())).toBe('a b (r1) (r2) (r9)'))
  // The third row is r1 here. Once it is gone r2 moves up into its place, so the same index means
  // another reply further down.
  await actions.delete(rows()![2] as never)
  expect(show(rows())).toBe('a b (r2) (r9)')
  // The comment above has gone meanwhile, and takes its thread along.
  await actions.delete(rows()![2] as never)
  expect(show(rows())).toBe('a')
})

const gone = { status: 404, body: { code: 'comment_not_found' } }

// The last column says whether the member gets to hear of it. Deleting what is already gone has
// reached its aim, so that one ends quietly.
test.each<[what: string, answer: Reply, act: string, hears: boolean]>([
  ['a heart', gone, 'like', true],
  ['a reply', { status: 404, body: { code: 'comment_removed' } }, 'reply', true],
  ['a second deletion', gone, 'delete', false],
])('%s finds out that its comment is gone, and takes it away', async (_, answer, act, hears) => {
  let isGone = false
  const { actions, rows, field, words, told } = await phone(request => {
    if (request === 'GET users/me') return 500
    if (!request.startsWith('GET')) {
      // The first request that changes something finds the comment gone, and from then on the list
      // is answered without b.
      isGone = true
      return answer
    }
    if (request === 'GET posts/p') return 500
    return pageOf(commentOf('a'), ...(isGone ? [] : [commentOf('b')]))
  })
  await vi.waitFor(() => expect(show(rows())).toBe('a b'))
  const comment = rows()![1] as Comment
  field.write('So true')
  field.answer(comment)
  const acts: Record<string, () => Promise<void>> = {
    like: () => actions.toggleLike(comment),
    delete: () => actions.delete(comment),
    reply: () => field.send(),
  }
  const failure = await acts[act]!().catch(error => error)
  await vi.waitFor(() => expect(show(rows())).toBe('a'))
  // A heart may reject and a reply may fail later in the outbox, so either a thrown error or a
  // message shown counts as hearing of it.
  expect(failure !== undefined || told.length > 0).toBe(hears)
  // The words are there again, and answer nobody any more.
  await vi.waitFor(() => expect(words()).toEqual({ text: 'So true' }))
})

test.each<[string, Reply, outcome: [boolean, number]]>([
  ['counts what the service says', { body: { liked: true, likesCount: 9 } }, [true, 9]],
  ['goes when the service refuses', 400, [false, 3]],
])('the heart of a comment shows at once, and %s', async (_, answer, [liked, likesCount]) => {
  const { actions, rows } = await phone(request =>
    request.endsWith('/like') ? answer : pageOf(commentOf('a')),
  )
  const comment = () => rows()?.[0] as never
  await vi.waitFor(() => expect(comment()).toBeDefined())
  // Two taps in one go, both with the comment as it was before. The second does not undo the
  // first: the wish stays true.
  const taps = [actions.toggleLike(comment()), actions.toggleLike(comment())]
  expect(actions.state.get('a')).toBe(true)
  // A refused like may reject, which must not end the test before the state is checked.
  await Promise.allSettled(taps)
  // Once answered, the wish is dropped and the comment's own fields count again: 9 likes as the
  // service says, not 3 + 1, or the former 3 after a refusal.
  expect(actions.state.size).toBe(0)
  expect(comment()).toMatchObject({ liked, likesCount })
})

test('a comment shows at once where the others could not be loaded, and is one, however often it is sent', async () => {
  let comments: Reply = 400
  const { scope, rows, field } = await phone(request => {
    if (request === 'GET users/me') return { body: { permissions: [], ...commentOf('me').author } }
    // Whatever else is asked, the sending included, gets no answer, so the comment stays on its
    // way to the end.
    return request === 'GET posts/p/comments' ? comments : new Promise(() => {})
  })
  const shown = () => rows()?.map(row => 'text' in row && row.text)
  field.write('hi')
  // Two sends at once, and below the same words with a space behind them, must still make one
  // comment.
  await Promise.all([field.send(), field.send()])
  // The same again, while the first is on its way.
  field.write('hi ')
  await field.send()
  await vi.waitFor(() => expect(shown()).toEqual(['hi']))
  comments = pageOf(commentOf('a'))
  // The list failed at its first load, yet the waiting comment gave the rows a value. Loading
  // again puts the others below it.
  await scope.read(topCommentsProvider('p').controller).retryMore()
  expect(shown()).toEqual(['hi', 'a'])
})

test.each(['once it stands there', 'while it is on its way'])(
  'a comment that was deleted %s stays deleted when the answer to its sending comes',
  async when => {
    let arrive: ((reply: Reply) => void) | undefined
    let there: object[] = []
    const deleted: string[] = []
    const { scope, actions, rows, field } = await phone(request => {
      if (request === 'GET users/me') return { body: { permissions: [], ...commentOf('me').author } }
      if (request === 'POST posts/p/comments') return new Promise(resolve => (arrive = resolve))
      if (!request.startsWith('DELETE')) return pageOf(...there)
      deleted.push(request)
      there = []
      return { body: { postId: 'p', parentId: null, postCommentsCount: 0, parentRepliesCount: null } }
    })
    const sent = commentOf('new', { text: 'hi', createdAt: new Date().toISOString() })
    field.write('hi')
    await field.send()
    await vi.waitFor(() => expect(arrive).toBeDefined())
    // The service has the comment from here on, while the phone still waits for the answer. A
    // refresh can therefore show it before its sending is settled.
    there = [sent]
    if (when === 'once it stands there') {
      await scope.read(topCommentsProvider('p').controller).refresh()
      // The row under the service's id has replaced the waiting one; both at once would read as
      // two.
      expect(show(rows())).toBe('new')
    }
    const comment = rows()![0] as Comment
    // The way of deleting follows from the row, as in the tile: a waiting one is withdrawn, one
    // that stands there is deleted.
    await (comment.isWaiting ? scope.read(ownOutboxProvider).withdraw(comment.id) : actions.delete(comment))
    expect(show(rows())).toBe('')
    arrive!({ body: { ...sent, postCommentsCount: 1 } })
    // In both cases exactly one deletion may reach the service, under the id that the service
    // gave.
    await vi.waitFor(() => expect(deleted).toEqual(['DELETE comments/new']))
    // The list is empty already, so waiting for it to be empty would prove nothing. The pause
    // gives a late answer time to bring the comment back.
    await wait(50)
    expect(show(rows())).toBe('')
  },
)
