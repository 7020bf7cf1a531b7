/*
 * Runs the post actions, lists and records together on a phone whose network is scripted and whose
 * files lie in memory. The tests act through the post actions and then look at what the providers
 * show, which requests went out, or both. They cover likes and bookmarks that show before the
 * answer, lists that follow the member's deeds, a restart without a network, edits that fail, and
 * a change of account. Providers are listened to first and awaited with `vi.waitFor`, since their
 * values arrive later.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { moment } from '@/core/moment'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork, type SentRequest } from '@/platform/http/scripted_network'
import { postEventsProvider } from '../data/post_events'
import { postRecordsProvider } from '../data/post_records'
import { postActionsProvider } from './post_actions'
import {
  followingFeedProvider,
  newerPostsProvider,
  postsFromProvider,
  profilePostsProvider,
  recommendedVideosProvider,
  savedPostsProvider,
} from './post_lists'
import { postLoaderProvider, postProvider } from './post_provider'

const anna = { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false }
/**
 * A post in the form in which the service sends it, with dates as strings. It starts with 4 likes
 * and not liked, so one like makes 5. `fields` replaces single values.
 */
const postOf = (id: string, fields: object = {}) => ({
  id,
  author: anna,
  media: [
    {
      kind: 'VIDEO',
      id: `m${id}`,
      url: 'https://media.test/1',
      thumbnailUrl: 'https://media.test/2',
      expiresAt: '2030-01-01T00:00:00.000Z',
      width: 4,
      height: 3,
      durationMs: 900,
    },
  ],
  caption: null,
  location: null,
  tags: [anna],
  hashtags: [],
  likesCount: 4,
  commentsCount: 0,
  sharesCount: 0,
  savesCount: 0,
  liked: false,
  createdAt: '2026-01-01T00:00:00.000Z',
  isOwn: true,
  viewsCount: 0,
  ...fields,
})

const feed = { items: ['3', '2', '1'].map(id => postOf(id)), nextCursor: null }
/**
 * Turns a request into a short text such as 'GET feed/following'. The query is dropped; a test
 * that needs it reads the URL itself.
 */
const pathOf = ({ method, url }: SentRequest) => `${method} ${new URL(url).pathname.replace('/v1/', '')}`

/**
 * Starts the app signed in as Anna. Passing the `files` of an earlier phone to a new one plays a
 * restart with the same storage.
 */
async function phone(
  reply: (request: string, sent: SentRequest) => Reply | Promise<Reply>,
  files = memoryFiles(),
) {
  collectReports()
  const network = new ScriptedNetwork(sent => reply(pathOf(sent), sent))
  const { scope, session } = startPhone(
    await secretsOf('anna'),
    override(filesProvider, () => files),
    override(fetchProvider, () => network.fetch),
  )
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  const sent = (part: string) => network.requests.map(pathOf).filter(each => each.includes(part))
  return { scope, session, sent, files }
}

// `requests` lists the methods expected in order, and `outcome` holds the final heart, the final
// count and whether a tap was rejected.
test.each<[string, taps: number, answers: number[], requests: string, outcome: [boolean, number, 'failed'?]]>(
  [
    ['one tap', 1, [200], 'POST', [true, 5]],
    ['three quick taps are one wish', 3, [200], 'POST', [true, 5]],
    ['a tap and its contrary', 2, [200, 200], 'POST DELETE', [false, 4]],
    ['a refusal takes the heart back', 1, [400], 'POST', [false, 4, 'failed']],
    ['a refusal of what is not wanted any more', 2, [400, 200], 'POST DELETE', [false, 4]],
  ],
)('the heart: %s', async (_, taps, answers, requests, [liked, likesCount, failed]) => {
  // Holds back the likes' answers until the test lets them go, so that further taps fall into the
  // time of an open request.
  const waiting: (() => void)[] = []
  const { scope, sent } = await phone(async request => {
    if (!request.endsWith('/like')) return { body: request === 'GET feed/following' ? feed : {} }
    await new Promise<void>(go => waiting.push(go))
    return answers.shift()!
  })
  scope.listen(followingFeedProvider, () => {})
  scope.listen(postProvider('1'), () => {})
  await vi.waitFor(() => expect(scope.read(postProvider('1'))).toBeDefined())

  const actions = scope.read(postActionsProvider)
  const outcomes = Array.from({ length: taps }, (_, tap) => {
    const done = actions.toggleLike('1')
    // The heart changes before any answer: true after the first tap, false after the second, true
    // after the third.
    expect(scope.read(postProvider('1'))?.liked).toBe(tap % 2 === 0)
    return done
  })
  // Attached before the first answer is released, so that a refused like does not count as an
  // unhandled rejection.
  const ended = Promise.allSettled(outcomes)
  for (const _answer of requests.split(' ')) {
    // Exactly one request may be waiting: the DELETE follows when the POST has its answer.
    await vi.waitFor(() => expect(waiting).toHaveLength(1))
    waiting.pop()!()
  }
  // With two taps and a refused POST, the member already wants no heart, so nothing is reported as
  // failed.
  expect((await ended).some(({ status }) => status === 'rejected')).toBe(failed !== undefined)
  expect(scope.read(postProvider('1'))).toMatchObject({ liked, likesCount })
  expect(sent('/like').join(' ')).toBe(requests.replaceAll(/(\w+)/g, '$1 posts/1/like'))
})

// `shown` has one value for each tap, told at once, and a last one for what the service holds in
// the end. With answers 200 and 400 the bookmark goes true, false, and back to true, as the
// removal never took effect.
test.each<[string, taps: boolean[], answers: Reply[], shown: boolean[]]>([
  ['a tap', [true], [200], [true, true]],
  ['a refusal', [true], [400], [true, false]],
  ['a tap and its contrary', [true, false], [200, 200], [true, false, false]],
  ['neither arrives', [true, false], [400, 400], [true, false, false]],
  ['only the first arrives', [true, false], [200, 400], [true, false, true]],
])('the bookmark shows at once, and in the end what the service has: %s', async (_, taps, answers, shown) => {
  const { scope } = await phone(request => {
    if (!request.endsWith('/saved')) return { body: {} }
    const answer = answers.shift()
    return answer === 200 ? { body: { saved: request.startsWith('PUT'), savesCount: 1 } } : answer!
  })
  const told: boolean[] = []
  scope.read(postEventsProvider).listen(event => event.kind === 'saved' && told.push(event.saved))
  const actions = scope.read(postActionsProvider)
  // `map` starts the calls without waiting in between, so the second tap comes while the first is
  // still open.
  await Promise.allSettled(taps.map(each => actions.setSaved('1', each)))
  expect(told).toEqual(shown)
})

test('the next start shows the feed without a network, with everything that the member did', async () => {
  const first = await phone(request => ({ body: request === 'GET feed/following' ? feed : {} }))
  first.scope.listen(followingFeedProvider, () => {})
  await vi.waitFor(() => expect(first.scope.read(followingFeedProvider).value?.items).toHaveLength(3))
  const actions = first.scope.read(postActionsProvider)
  await actions.toggleLike('1')
  await actions.untagMe('2')
  await actions.delete(first.scope.read(postProvider('3'))!)
  expect(first.scope.read(followingFeedProvider).value?.items).toEqual(['2', '1'])

  // The second phone gets the first one's files and a network that stays silent, so what it shows
  // can come from storage alone.
  const { scope } = await phone(() => 'silence', first.files)
  scope.listen(followingFeedProvider, () => {})
  await vi.waitFor(() => expect(scope.read(followingFeedProvider).value?.items).toEqual(['2', '1']))
  expect(scope.read(postProvider('1'))).toMatchObject({ liked: true, likesCount: 5 })
  // The date must be a `Date` again after its way through the files.
  expect(scope.read(postProvider('2'))).toMatchObject({ tags: [], createdAt: new Date('2026-01-01') })
})

test('Home, which is read as the reels open, holds nothing that has gone meanwhile', async () => {
  const first = await phone(request => ({ body: request === 'GET feed/following' ? feed : {} }))
  first.scope.listen(followingFeedProvider, () => {})
  await vi.waitFor(() => expect(first.scope.read(followingFeedProvider).value?.items).toHaveLength(3))

  const { scope } = await phone(() => 'silence', first.files)
  scope.listen(recommendedVideosProvider, () => {})
  await vi.waitFor(() => expect(scope.read(postProvider('2'))).toBeDefined())
  // Post 2 goes after the records are restored but before anybody listens to the feed.
  scope.read(postRecordsProvider).remove(['2'])
  const shown: unknown[] = []
  scope.listen(followingFeedProvider, ({ value }) => shown.push(value?.items.join('')))
  // The whole history is compared: a first value of '321' that is corrected later would fail.
  await vi.waitFor(() => expect(shown).toEqual(['31']))
})

test('lists follow what the member does', async () => {
  const { scope, sent } = await phone(request => {
    // This path serves both the list of saved posts and the bookmark of a single one, so the body
    // carries the fields of both.
    if (request.endsWith('/saved'))
      return { body: { saved: request.startsWith('PUT'), savesCount: 1, ...feed } }
    return { body: request.startsWith('GET users/anna/') ? feed : {} }
  })
  const lists = [
    profilePostsProvider({ userId: 'anna', kind: 'posts' }),
    profilePostsProvider({ userId: 'anna', kind: 'videos' }),
    profilePostsProvider({ userId: 'anna', kind: 'tagged' }),
    savedPostsProvider,
  ] as const
  for (const list of lists) scope.listen(list, () => {})
  const shown = () => lists.map(list => scope.read(list).value?.items.join(''))
  await vi.waitFor(() => expect(shown()).toEqual(['321', '321', '321', '321']))

  const actions = scope.read(postActionsProvider)
  await actions.untagMe('2')
  await actions.setSaved('1', false)
  // Without media it is no video: it must appear among the posts and not among the videos.
  const photo = { ...scope.read(postProvider('3'))!, id: '4', media: [] }
  const asked = moment()
  actions.published(photo, asked)
  // Post 4 is on top of the posts, post 2 has left the tagged ones, and post 1 the saved ones.
  expect(shown()).toEqual(['4321', '321', '31', '32'])
  expect(scope.read(postProvider('1'))?.savesCount).toBe(1)
  // Two deletions at the same time must share a single request.
  await Promise.all([actions.delete(photo), actions.delete(photo)])
  expect(shown()).toEqual(['321', '321', '31', '32'])
  expect(sent('DELETE posts/4')).toHaveLength(1)
  // The answer to a publishing comes late, or a second time.
  actions.published(photo, asked)
  // `asked` is from before the deletion, so this answer must not bring post 4 back.
  expect(shown()).toEqual(['321', '321', '31', '32'])
})

test.each([
  ['comes from the service', false],
  ['is there at once where the profile shows it', true],
])('a post among its neighbours %s', async (_, isKnown) => {
  const all = ['9', '8', '7', '6', '5'].map(id => postOf(id))
  let isDead = false
  const { scope } = await phone((request, { url }) => {
    // Once the profile has loaded, reads get no answer: the neighbours must come from what it
    // already holds. The deletion below is still answered.
    if (isDead && request.startsWith('GET')) return 'silence'
    if (request === 'GET posts/7') return { body: all[2]! }
    if (request !== 'GET users/anna/posts') return { body: {} }
    const query = new URL(url).searchParams
    // Without a cursor the index is -1, and the slice from 0 gives all five. For cursor 7 it is 2:
    // with a direction the items are 8 and 9, without one 6 and 5.
    const place = all.findIndex(each => each.id === query.get('cursor'))
    const items = query.has('direction') ? all.slice(0, place).reverse() : all.slice(place + 1)
    return { body: { items, nextCursor: null } }
  })
  const profile = { userId: 'anna', kind: 'posts' } as const
  if (isKnown) {
    scope.listen(profilePostsProvider(profile), () => {})
    await vi.waitFor(() => expect(scope.read(profilePostsProvider(profile)).value?.items).toHaveLength(5))
    isDead = true
  }
  const lists = [newerPostsProvider, postsFromProvider].map(each => each({ ...profile, postId: '7' }))
  for (const list of lists) scope.listen(list, () => {})
  const shown = () => lists.map(list => scope.read(list).value?.items.join(' '))
  await vi.waitFor(() => expect(shown()).toEqual(['8 9', '7 6 5']))

  const actions = scope.read(postActionsProvider)
  const post = scope.read(postProvider('7'))!
  actions.published({ ...post, id: 'new' }, moment())
  await actions.delete(post)
  // The newer posts run from old to new, so the published one joins at the end. The deleted post 7
  // leaves the other list.
  expect(shown()).toEqual(['8 9 new', '6 5'])
})

test('an edit without an answer is taken back at the service, too', async () => {
  let answer: Reply = 500
  const { scope, sent } = await phone(request => {
    if (request.startsWith('PATCH')) return answer
    return { body: request === 'GET feed/following' ? feed : {} }
  })
  scope.listen(followingFeedProvider, () => {})
  scope.listen(postProvider('1'), () => {})
  await vi.waitFor(() => expect(scope.read(postProvider('1'))).toBeDefined())
  const actions = scope.read(postActionsProvider)
  const post = scope.read(postProvider('1'))!
  const before = { hashtags: [], taggedUserIds: ['anna'] }
  await actions.edit(post, before)
  // The words equal those of the post, so there is nothing to send.
  expect(sent('PATCH')).toHaveLength(0)

  await expect(actions.edit(post, { ...before, caption: 'Regretted' })).rejects.toThrow()
  // Counted instead of assumed, since a failed edit may be sent more than once.
  const tries = sent('PATCH').length
  answer = { body: postOf('1') }
  // After a 500 nobody knows whether the edit took effect, so even the old words must be sent. The
  // second call finds them confirmed and sends nothing: one more PATCH in all.
  await actions.edit(post, before)
  await actions.edit(post, before)
  expect(sent('PATCH')).toHaveLength(tries + 1)
})

test('a post that is gone, and nothing of the former account', async () => {
  const { scope, session } = await phone(request =>
    request === 'GET posts/gone' ? 404 : { body: request === 'GET feed/following' ? feed : {} },
  )
  scope.listen(postLoaderProvider('gone'), () => {})
  await vi.waitFor(() =>
    expect(scope.read(postLoaderProvider('gone')).error).toMatchObject({ statusCode: 404 }),
  )
  scope.listen(followingFeedProvider, () => {})
  scope.listen(postProvider('1'), () => {})
  await vi.waitFor(() => expect(scope.read(postProvider('1'))).toBeDefined())
  const events = scope.read(postEventsProvider)
  await session.switchAccount(undefined)
  expect(scope.read(postProvider('1'))).toBeUndefined()
  // Compares identity: the former account's events object must not be used again.
  expect(scope.read(postEventsProvider)).not.toBe(events)
})
