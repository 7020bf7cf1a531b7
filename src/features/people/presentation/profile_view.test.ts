/*
 * Tests how a shown profile keeps up with the member's own actions, with realtime events and with
 * failures. `look` starts the app with a scripted network and a scripted realtime service, opens
 * the profile of `vera`, and returns the handles that the tests use. Requests stay open until
 * `answer` is called and time moves only through `pass`, so a test decides which answer comes
 * first.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { jwtSubject } from '@/core/auth/login'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { connectProvider } from '@/core/realtime/connection'
import { ScriptedService } from '@/core/realtime/testing'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { peopleActionsProvider } from './people_actions'
import { profileViewProvider } from './profile_view'

beforeEach(() => {
  vi.useFakeTimers()
  collectReports()
})
afterEach(() => {
  vi.useRealTimers()
})

/**
 * The async variant lets promises settle as well as timers, so even `pass(0)` is enough to carry
 * an answer through to the state.
 */
const pass = (milliseconds: number) => vi.advanceTimersByTimeAsync(milliseconds)

/**
 * The profile is always private, so after an unfollow the controller works out by itself that the
 * content is closed.
 */
const vera = (follow: string, canSeeContent: boolean, followers = 10): Reply => ({
  body: {
    id: 'vera',
    displayName: 'Vera',
    isVerified: false,
    hasTavoPlus: false,
    isPrivate: true,
    counts: { posts: 3, followers, following: 5 },
    canSeeContent,
    relationship: { follow, followsYou: false, blockedByYou: false },
  },
})

/** Boris looks at Vera's private profile. The service answers when it is told to. */
async function look() {
  const waiting: { method: string; answer: (reply: Reply) => void }[] = []
  const asked: string[] = []
  const network = new ScriptedNetwork(({ method, url, headers }) => {
    const member = jwtSubject(headers.get('authorization')!.replace('Bearer ', ''))
    // The member comes from the token of the request, which gives entries such as `boris: GET
    // /profiles/vera`.
    asked.push(`${member}: ${method} ${new URL(url).pathname.replace('/v1', '')}`)
    return new Promise(answer => waiting.push({ method, answer }))
  })
  const service = new ScriptedService()
  const { scope, session } = startPhone(
    await secretsOf('anna', 'boris'),
    override(fetchProvider, () => network.fetch),
    override(connectProvider, () => service.connect),
  )
  scope.listen(peopleActionsProvider, () => {})
  await pass(3_000)
  const profile = profileViewProvider('vera')
  scope.listen(profile, () => {})
  await pass(0)
  return {
    session,
    service,
    asked,
    act: (action: 'follow' | 'unfollow') => scope.read(peopleActionsProvider.controller).run(action, 'vera'),
    /** The oldest request of this method. */
    answer(reply: Reply, method = 'GET') {
      // An answered request is taken out, so the next call reaches the one after it. Choosing by
      // method lets a `DELETE` be answered while an older `GET` still waits.
      const [request] = waiting.splice(
        waiting.findIndex(each => each.method === method),
        1,
      )
      request!.answer(reply)
      return pass(0)
    },
    shown: () => {
      const { value, error } = scope.read(profile)
      // Reads for example `following, open, 10`. A value hides an error, so `failed` means that
      // nothing of the profile is left.
      return value
        ? `${value.relationship!.follow}, ${value.canSeeContent ? 'open' : 'closed'}, ${value.counts.followers}`
        : error && 'failed'
    },
  }
}

test('what the member does shows with its answer, and no older answer takes it back', async () => {
  const { act, answer, shown, service } = await look()
  await answer(vera('following', true))
  // The event causes a second `GET`, which is asked before the unfollow and left open on purpose.
  service.tell('follow:received', {})
  await pass(2_000)
  const done = act('unfollow')
  await pass(0)
  // The action is on its way but unanswered, so the old state must still show.
  expect(shown()).toBe('following, open, 10')
  await answer({}, 'DELETE')
  await done
  expect(shown()).toBe('none, closed, 10')
  // This answers the `GET` from before the unfollow. It still says `following` and must not undo
  // what the member has done since.
  await answer(vera('following', true))
  expect(shown()).toBe('none, closed, 10')
  await pass(2_000)
  // Another question follows the action, and its answer brings the count of 9. Until then the
  // count stays at 10, because the local change covers the relationship and the access but not the
  // numbers.
  await answer(vera('none', false, 9))
  expect(shown()).toBe('none, closed, 9')
})

test('a hundred events are two questions, however slow the answers are', async () => {
  const { answer, asked, service, shown } = await look()
  await answer(vera('requested', false))
  // Forgets the first load, so that only questions caused by events are counted.
  asked.length = 0
  for (let i = 0; i < 100; i++) service.tell('relationship:changed', {})
  await pass(500)
  for (let i = 0; i < 100; i++) service.tell('follow:approved', {})
  await pass(10_000)
  // Ten seconds and 200 events later there is still one question, because its answer is
  // outstanding. The second hundred came after it was asked, so one more has to follow once it is
  // answered, and the last line of the test shows the state from that one.
  expect(asked).toEqual(['boris: GET /profiles/vera'])
  await answer(vera('requested', false))
  await pass(1_000)
  await answer(vera('following', true, 11))
  await pass(60_000)
  expect(asked.length).toBe(2)
  expect(shown()).toBe('following, open, 11')
})

test('who is blocked sees nothing more of it, but a lost network takes nothing away', async () => {
  const { answer, service, shown } = await look()
  await answer(vera('following', true))
  const learn = async (reply: Reply) => {
    service.tell('relationship:changed', {})
    await pass(2_000)
    await answer(reply)
    return shown()
  }
  // A reply of 400 leaves the profile as it was, while 404 counts as missing and clears it. The
  // last step shows that a cleared profile comes back with the next good answer.
  expect(await learn(400)).toBe('following, open, 10')
  expect(await learn(404)).toBe('failed')
  expect(await learn(vera('none', false, 9))).toBe('none, closed, 9')
})
