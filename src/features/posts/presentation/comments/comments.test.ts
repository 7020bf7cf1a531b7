import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { startPhone } from '@/core/testing'
import { CommentDraft } from '@/features/people/presentation/comment_draft'
import { override } from '@/platform/container/container'
import { FileError } from '@/platform/files/database'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork, type SentRequest } from '@/platform/http/scripted_network'
import type { Comment } from '../../domain/comment'
import { commentActionsProvider, commentDraftProvider } from './comment_actions'
import { type CommentRow, commentRowsProvider, commentThreadsProvider } from './comment_lists'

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
const pageOf = (...items: object[]) => ({ body: { items, nextCursor: null } })
const pathOf = ({ method, url }: SentRequest) => `${method} ${new URL(url).pathname.replace('/v1/', '')}`

async function phone(reply: (request: string) => Reply | Promise<Reply>, files = memoryFiles()) {
  const reports = collectReports()
  const network = new ScriptedNetwork(sent => reply(pathOf(sent)))
  const { scope, session } = startPhone(
    await secretsOf('anna'),
    override(filesProvider, () => files),
    override(fetchProvider, () => network.fetch),
  )
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  const keys = () =>
    network.requests
      .filter(each => each.method === 'POST')
      .map(({ headers }) => headers.get('idempotency-key'))
  return { scope, actions: scope.read(commentActionsProvider.controller), keys, reports }
}

const delivered = { body: { ...commentOf('new'), postCommentsCount: 1 } }

test.each<[what: string, answers: Reply[], texts: string[], sameKeys: string]>([
  ['the same words after a failure', [400, delivered], ['a', 'a'], 'AA'],
  ['other words', [400, delivered], ['a', 'b'], 'AB'],
  ['the same words again, once they are there', [delivered, delivered], ['a', 'a'], 'AB'],
  [
    'a reply whose comment is gone',
    [{ status: 404, body: { code: 'comment_removed' } }, delivered],
    ['a', 'a'],
    'AB',
  ],
])('%s go under the key that keeps them from arriving twice, also after a restart', async (...row) => {
  const [, answers, texts, sameKeys] = row
  const files = memoryFiles()
  const keys: (string | null)[] = []
  for (const [i, text] of texts.entries()) {
    const run = await phone(() => answers[i]!, files)
    await run.actions.add('p', { text }).catch(() => {})
    keys.push(...run.keys())
  }
  expect(keys.map(key => 'AB'[keys.indexOf(key)]).join('')).toBe(sameKeys)
})

test('once the service has the comment, a phone that cannot forget its key is no matter of the member', async () => {
  const files = memoryFiles()
  files.remove = () => Promise.reject(new FileError('refused', 'full'))
  const { actions, reports } = await phone(() => delivered, files)
  await actions.add('p', { text: 'a' })
  expect(reports.join()).toContain('saving comment submission')
})

test('words are offered again once they have failed, not while they are on their way', async () => {
  const answers: Reply[] = [400, delivered]
  const offered: unknown[] = []
  const { actions } = await phone(() => {
    offered.push(actions.unsent('p'))
    return answers.shift()!
  })
  for (let i = 0; i < 2; i++) {
    await actions.add('p', { text: 'a' }).catch(() => {})
    offered.push(actions.unsent('p'))
  }
  expect(offered).toEqual([undefined, { text: 'a' }, undefined, undefined])
})

test('a comment that fails comes back above the next one, and to the same place', async () => {
  const fates: ((failure?: Error) => void)[] = []
  const sent: string[] = []
  const draft = new CommentDraft(({ text }) => {
    sent.push(text)
    return new Promise((arrive, fail) => fates.push(failure => (failure ? fail(failure) : arrive())))
  })
  const anna = { id: 'c' } as Comment
  draft.answer(anna)
  draft.write('First ')
  const first = draft.send()
  expect(draft.state).toEqual({ text: '', isSending: true })
  draft.write('Second')
  await draft.send()
  fates[0]!(new Error('line dead'))
  await expect(first).rejects.toThrow('line dead')
  expect(draft.state).toEqual({ text: 'First\nSecond', replyTo: anna, isSending: false })

  const again = draft.send()
  draft.write('Third')
  fates[1]!()
  await again
  expect(draft.state).toEqual({ text: 'Third', isSending: false })
  expect(sent).toEqual(['First', 'First\nSecond'])
})

const show = (rows: readonly CommentRow[] = []) =>
  rows
    .map(row => ('moreOf' in row ? `+${row.remaining}` : row.parentId === undefined ? row.id : `(${row.id})`))
    .join(' ')

test('replies show under their comment: those asked for, and at once what the member writes', async () => {
  const { scope, actions, keys } = await phone(request => {
    if (request === 'POST posts/p/comments')
      return { body: { ...replyOf('r9', 'b'), postCommentsCount: 5, parentRepliesCount: 3 } }
    if (request === 'DELETE comments/r1')
      return { body: { postId: 'p', parentId: 'b', postCommentsCount: 4, parentRepliesCount: 2 } }
    if (request === 'DELETE comments/r2')
      return { body: { postId: 'p', parentId: 'b', postCommentsCount: 1, parentRepliesCount: null } }
    if (request === 'GET comments/b/replies') return pageOf(replyOf('r1', 'b'), replyOf('r2', 'b'))
    return pageOf(commentOf('a'), commentOf('b', { repliesCount: 2 }))
  })
  const rows = () => scope.read(commentRowsProvider('p')).value?.items
  scope.listen(commentRowsProvider('p'), () => {})
  await vi.waitFor(() => expect(show(rows())).toBe('a b +2'))

  const replyTo = rows()![1] as never
  await Promise.all([1, 2].map(() => actions.add('p', { text: 'hi', replyTo })))
  expect(keys()).toHaveLength(1)
  expect(show(rows())).toBe('a b (r9) +2')

  scope.read(commentThreadsProvider('p').controller).open('b')
  await vi.waitFor(() => expect(show(rows())).toBe('a b (r1) (r2) (r9)'))
  await actions.delete(rows()![2] as never)
  expect(show(rows())).toBe('a b (r2) (r9)')
  // The comment above has gone meanwhile, and takes its thread along.
  await actions.delete(rows()![2] as never)
  expect(show(rows())).toBe('a')
})

const gone = { status: 404, body: { code: 'comment_not_found' } }

test.each<[what: string, answer: Reply, act: string, hears: boolean]>([
  ['a heart', gone, 'like', true],
  ['a reply', { status: 404, body: { code: 'comment_removed' } }, 'reply', true],
  ['a second deletion', gone, 'delete', false],
])('%s finds out that its comment is gone, and takes it away', async (_, answer, act, hears) => {
  let isGone = false
  const { scope, actions } = await phone(request => {
    if (!request.startsWith('GET')) {
      isGone = true
      return answer
    }
    if (request === 'GET posts/p') return 500
    return pageOf(commentOf('a'), ...(isGone ? [] : [commentOf('b')]))
  })
  const rows = () => scope.read(commentRowsProvider('p')).value?.items
  scope.listen(commentRowsProvider('p'), () => {})
  scope.listen(commentDraftProvider('p'), () => {})
  await vi.waitFor(() => expect(show(rows())).toBe('a b'))
  const comment = rows()![1] as Comment
  const draft = scope.read(commentDraftProvider('p').controller)
  draft.write('So true')
  draft.answer(comment)
  const acts: Record<string, () => Promise<void>> = {
    like: () => actions.toggleLike(comment),
    delete: () => actions.delete(comment),
    reply: () => draft.send(),
  }
  const outcome = await acts[act]!().then(
    () => false,
    () => true,
  )
  expect(outcome).toBe(hears)
  expect(show(rows())).toBe('a')
  expect(draft.state).toEqual({ text: 'So true', isSending: false })
})

test.each<[string, Reply, outcome: [boolean, number]]>([
  ['counts what the service says', { body: { liked: true, likesCount: 9 } }, [true, 9]],
  ['goes when the service refuses', 400, [false, 3]],
])('the heart of a comment shows at once, and %s', async (_, answer, [liked, likesCount]) => {
  const { scope, actions } = await phone(request =>
    request.endsWith('/like') ? answer : pageOf(commentOf('a')),
  )
  scope.listen(commentRowsProvider('p'), () => {})
  const comment = () => scope.read(commentRowsProvider('p')).value?.items[0] as never
  await vi.waitFor(() => expect(comment()).toBeDefined())
  const taps = [actions.toggleLike(comment()), actions.toggleLike(comment())]
  expect(actions.state.get('a')).toBe(true)
  await Promise.allSettled(taps)
  expect(actions.state.size).toBe(0)
  expect(comment()).toMatchObject({ liked, likesCount })
})
