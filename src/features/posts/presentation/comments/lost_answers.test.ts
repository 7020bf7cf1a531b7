/*
 * Checks what happens to comments whose answer got lost, so that the phone cannot tell whether
 * they arrived. Each scripted service keeps its own record, and the tests compare that record, or
 * a count, with what the member wanted. Withdrawing a doubtful comment must remove it from the
 * service if it is there, and spare others with the same words. Clocks that disagree and new
 * starts make that harder, so the phone here can be started repeatedly on the same files.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { ownOutboxProvider } from '@/core/outbox/own_outbox'
import { parcelKindsProvider } from '@/core/outbox/parcel_kinds'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { postLoaderProvider, postProvider } from '../post_provider'
import { topCommentsProvider } from './comment_lists'
import { commentParcels } from './comment_parcels'
import { commentFieldProvider } from './new_comments'

beforeEach(() => void collectReports())
// The first test replaces Date, which must not leak into the next ones.
afterEach(() => void vi.useRealTimers())

const anna = { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false }
const hour = 3_600_000

/**
 * The words are the same for everyone, so text and author cannot tell two comments apart; time and
 * thread have to.
 */
const commentAt = (id: string, createdAt: number) => ({
  ...{ id, postId: 'p', author: anna, text: 'Hi', createdAt: new Date(createdAt), parentId: null },
  ...{ canDelete: true, likesCount: 0, liked: false, repliesCount: 0 },
})

/** A phone that can be started again, and keeps what is on it. */
async function phone(answer: (request: string) => Reply | Promise<Reply>) {
  // Files, secrets and network are made once, outside the function returned, so a second start
  // finds what the first one left, parcels included.
  const files = memoryFiles()
  const secrets = await secretsOf('anna')
  const network = new ScriptedNetwork(({ method, url }) => answer(`${method} ${url.split('/v1/')[1]}`))
  return async () => {
    const started = startPhone(
      secrets,
      override(filesProvider, () => files),
      override(fetchProvider, () => network.fetch),
      override(parcelKindsProvider, () => async () => [commentParcels as never]),
    )
    await vi.waitFor(() => expect(started.session.state.phase).toBe('signedIn'))
    const { scope } = started
    const outbox = scope.read(ownOutboxProvider)
    scope.subscribe(commentFieldProvider('p'), () => {})
    const say = async (text: string) => {
      // So that the answer counts as lost at once.
      started.lifecycle.change({ online: false })
      scope.read(commentFieldProvider('p')).write(text)
      await scope.read(commentFieldProvider('p')).send()
      // Holds the test until the first parcel is marked as doubtful, the state from which the
      // tests go on.
      await vi.waitFor(() => expect(outbox.state[0]?.doubtfulSince).toBeDefined())
    }
    return { ...started, outbox, say }
  }
}

test.each([
  ['at once', false, false],
  ['once the service has told its time', true, false],
  ['before a new start', true, true],
])(
  'of two comments with the same words, the one that was taken back goes, though the clock was set right %s',
  async (_, isTimeKnown, isClosed) => {
    /** By so much the phone's clock is ahead of the service's. */
    let ahead = hour
    const serviceTime = () => Date.now() - ahead
    // Date is still real here, and the service's time will equal it once the phone's clock runs an
    // hour ahead. The older comment thus lies 10 seconds before the new one by the service's
    // clock.
    const there = [commentAt('old', Date.now() - 10_000)]
    const start = await phone(request => {
      if (request.startsWith('POST')) {
        // Stores the comment at the first attempt alone, but answers each one as lost: it is
        // there, and the phone does not know.
        if (there.length === 1) there.unshift(commentAt('new', serviceTime()))
        return 'lost'
      }
      // For "DELETE comments/new" the second part is "new"; for other requests there is none, and
      // id stays undefined.
      const [, id] = request.split('DELETE comments/')
      if (id)
        there.splice(
          there.findIndex(each => each.id === id),
          1,
        )
      const body = id
        ? { postId: 'p', parentId: null, postCommentsCount: 1, parentRepliesCount: null }
        : { items: there, nextCursor: null }
      // An answer takes its time.
      return { headers: { date: new Date(serviceTime() - 1_000).toUTCString() }, body }
    })
    // Just Date is faked. Timers stay real, or waitFor and the network could not go on.
    vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + ahead })
    let page = await start()
    if (isTimeKnown) {
      // Reading the list brings a date header, from which the phone can learn the service's time
      // before anything is sent.
      page.scope.subscribe(topCommentsProvider('p'), () => {})
      await vi.waitFor(() => expect(page.scope.read(topCommentsProvider('p')).value).toBeDefined())
    }
    await page.say('Hi')
    // While the service's time is unknown, the page measures by its own, which goes on as always.
    vi.setSystemTime(serviceTime() + (isTimeKnown ? 60_000 : 0))
    // Comes after the clock is set, since serviceTime still needs the old difference there. From
    // here on both clocks agree.
    ahead = 0
    if (isClosed) {
      page.scope.dispose()
      page = await start()
      // The parcels come back from the files, and state[0] below needs them.
      await page.outbox.restored()
    }
    await page.outbox.withdraw(page.outbox.state[0]!.id)
    // An empty list means that the withdrawal is settled, so the service's record can be judged.
    await vi.waitFor(() => expect(page.outbox.withdrawn).toEqual([]))
    expect(there.map(({ id }) => id)).toEqual(['old'])
  },
)

// The flag isInHaste stands for three things: both comments are added without waiting in between,
// both belong to the thread "top", and the phone starts anew before the second is withdrawn.
test.each([
  ['said again in the same second', false, {}],
  ['said to two people in one thread, before a new start', true, { replyTo: { id: 'reply', under: 'top' } }],
])('of the same words, only what was taken back goes, not what arrived: %s', async (_, isInHaste, again) => {
  const there: object[] = []
  const start = await phone(request => {
    const counts = { postCommentsCount: 1, parentRepliesCount: 1 }
    // Takes away whatever is there, so a wrongly sent deletion would leave the record empty.
    if (request.startsWith('DELETE')) there.pop()
    if (!request.startsWith('POST')) return { body: { items: there, nextCursor: null } }
    // From the second comment on, nothing is stored: it is lost on the way there, and there is
    // nothing of it to delete.
    if (there.length > 0) return 'lost'
    there.push({ ...commentAt('first', Date.now()), ...(isInHaste && { parentId: 'top' }) })
    // The service tells its time in whole seconds.
    const headers = { date: new Date(Date.now() - 900).toUTCString() }
    return { headers, body: { ...there[0], ...counts } }
  })
  let { outbox, scope, lifecycle } = await start()
  // So that the answer counts as lost at once.
  lifecycle.change({ online: false })
  const comment = { postId: 'p', text: 'Hi' }
  void outbox.add(commentParcels, { ...comment, ...(isInHaste && { replyTo: { id: 'top' } }) })
  // Without haste, the first has to be out of the outbox before the same words are added again.
  if (!isInHaste) await vi.waitFor(() => expect(outbox.state).toEqual([]))
  void outbox.add(commentParcels, { ...comment, ...again })
  // One parcel left, and a doubtful one: the first has arrived and the second is in question.
  await vi.waitFor(() => expect(outbox.state.map(each => !!each.doubtfulSince)).toEqual([true]))
  if (isInHaste) {
    scope.dispose()
    outbox = (await start()).outbox
    await outbox.restored()
  }
  await outbox.withdraw(outbox.state[0]!.id)
  await vi.waitFor(() => expect(outbox.withdrawn).toEqual([]))
  expect(there).toHaveLength(1)
})

test('a comment that arrives at its second attempt takes nothing back of what others have written since', async () => {
  const counts = { likesCount: 0, sharesCount: 0, savesCount: 0, viewsCount: 0 }
  const post = {
    ...counts,
    id: 'p',
    author: anna,
    media: [],
    tags: [],
    hashtags: [],
    liked: false,
    isOwn: true,
  }
  // Read when the post is asked for, so raising it later plays the others who comment meanwhile.
  let commentsCount = 0
  let attempts = 0
  const start = await phone(request => {
    // To a repeat, the service gives the answer that it gave then.
    const first = { ...commentAt('c', 0), postCommentsCount: 1 }
    // The first attempt is lost, the second gets the old answer with a count of 1.
    if (request.startsWith('POST')) return ++attempts === 1 ? 'lost' : { body: first }
    return { body: request === 'GET posts/p' ? { ...post, createdAt: new Date(0), commentsCount } : {} }
  })
  const { scope, outbox, say } = await start()
  for (const shown of [postLoaderProvider('p'), postProvider('p')]) scope.subscribe(shown, () => {})
  await say('Hi')
  commentsCount = 8
  // The phone learns of the 8 comments before the repeat is answered, so the older count arrives
  // last.
  await scope.read(postLoaderProvider('p').controller).refresh()
  outbox.hurry()
  await vi.waitFor(() => expect(outbox.state).toEqual([]))
  // Neither 1, which the repeated answer says, nor 9, which counting the comment once more would
  // give.
  await vi.waitFor(() => expect(scope.read(postProvider('p'))?.commentsCount).toBe(8))
})
