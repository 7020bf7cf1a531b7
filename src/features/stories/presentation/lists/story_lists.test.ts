/*
 * Tests how the list of today's stories and the tray keep each other up to date, against a
 * scripted network. `watchAnna` starts a phone, waits for the session and the first two stories,
 * and returns handles to change answers, ask again and mark stories as seen. Each case then
 * compares what is shown. The last test starts two phones one after the other over the same files,
 * to see what remains of the tray without a network.
 */
import { expect, test, vi } from 'vitest'
import { collectReports, secretsOf } from '@/core/auth/testing'
import { catchUpProvider } from '@/core/realtime/catch_up'
import { startPhone } from '@/core/testing'
import { override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import type { Story } from '../../domain/story'
import { storyActionsProvider } from '../story_actions'
import { storiesTodayProvider } from './story_lists'
import { storyTrayProvider } from './story_tray'

const anna = { id: 'anna', displayName: 'Anna', isVerified: false, hasTavoPlus: false }
const minute = 60_000
/**
 * The id is also the minute of creation, so ids tell the order: story 3 is two minutes newer than
 * story 1. Unless `fields` says otherwise, a story is unseen and ends an hour from now.
 */
const storyOf = (id: string, fields: object = {}) => ({
  id,
  author: anna,
  media: {
    kind: 'IMAGE',
    id: `m${id}`,
    url: 'https://media.test/1',
    expiresAt: '2030-01-01T00:00:00.000Z',
    width: 3,
    height: 4,
  },
  seen: false,
  createdAt: new Date(Date.UTC(2026, 0, 1, 0, Number(id))).toISOString(),
  expiresAt: new Date(Date.now() + 60 * minute).toISOString(),
  tags: [],
  isOwn: false,
  ...fields,
})

interface Phone {
  /**
   * Read anew at each request: a test assigns here first and then has the phone ask again.
   */
  answers: { stories: Reply; tray: object[] }
  shown: () => string | undefined
  look: () => Promise<void>
  see: (id: string) => void
  refreshTray: () => Promise<void>
  /** Whether the tray says that there is something new. */
  isNew: () => boolean | undefined
}

async function watchAnna(): Promise<Phone> {
  collectReports()
  const answers: Phone['answers'] = { stories: { body: [storyOf('1'), storyOf('2')] }, tray: [] }
  const network = new ScriptedNetwork(({ url }) => {
    // Telling the service that a story was seen fails on purpose: only what the phone remembers
    // can keep it seen.
    if (url.endsWith('/view')) return { status: 500 }
    // Has to come before the next check, as this address ends with "/stories", too, and would
    // otherwise get the answer meant for the tray.
    if (url.endsWith('/users/anna/stories')) return answers.stories
    if (url.endsWith('/stories')) return { body: { items: answers.tray, nextCursor: null } }
    return { status: 404 }
  })
  const { scope, session } = startPhone(
    await secretsOf('mira'),
    override(fetchProvider, () => network.fetch),
  )
  await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
  const provider = storiesTodayProvider('anna')
  scope.listen(provider, () => {})
  scope.listen(storyTrayProvider, () => {})
  const stories = () => scope.read(provider).value
  await vi.waitFor(() => expect(stories()).toHaveLength(2))
  const asked = () => network.requests.filter(({ url }) => url.endsWith('/users/anna/stories')).length
  return {
    answers,
    // Seen stories stand in brackets: "(1) 2" means that only the first was seen. It is
    // `undefined`, not an empty text, when no list is there.
    shown: () =>
      stories()
        ?.map(({ id, seen }: Story) => (seen ? `(${id})` : id))
        .join(' '),
    async look() {
      // Waits for a further request first and for its end second: `busy` alone may still be false
      // because the request hasn't begun.
      const before = asked()
      scope.read(catchUpProvider.controller).tickSoon()
      await vi.waitFor(() => expect(asked()).toBeGreaterThan(before))
      await vi.waitFor(() => expect(scope.read(provider).busy).toBe(false))
    },
    see: id => scope.read(storyActionsProvider).markSeen(stories()!.find(each => each.id === id)!),
    refreshTray: () => scope.read(storyTrayProvider.controller).refresh(),
    isNew: () => scope.read(storyTrayProvider).value?.items[0]?.hasUnseen,
  }
}

test.each<[string, (phone: Phone) => unknown, string | undefined]>([
  [
    'stay when the service is ill',
    async ({ answers, look }) => {
      answers.stories = { status: 500 }
      await look()
    },
    '1 2',
  ],
  [
    'leave when the account has closed',
    async ({ answers, look }) => {
      // Unlike the 500 above, this drops the list itself, so nothing is left to show.
      answers.stories = { status: 403 }
      await look()
    },
    undefined,
  ],
  [
    'are seen once and for all, also when the service could not be told',
    async ({ see, look }) => {
      // The next answer still says that story 1 is unseen; the list's own memory has to win.
      see('1')
      await look()
    },
    '(1) 2',
  ],
  [
    'leave when their day is over',
    async ({ answers, look }) => {
      // The answer isn't changed again: story 1 has to leave by itself once its 1.5 seconds are
      // over.
      const soon = new Date(Date.now() + 1500).toISOString()
      answers.stories = { body: [storyOf('1', { expiresAt: soon }), storyOf('2')] }
      await look()
    },
    '2',
  ],
  [
    'stay until then on a phone whose clock is ahead',
    async ({ answers, look }) => {
      // By the phone's clock, story 1 ended 10 minutes ago. The `date` header puts the service 30
      // minutes behind the phone, so by its clock 20 minutes are left and the story stays.
      const expiresAt = new Date(Date.now() - 10 * minute).toISOString()
      const date = new Date(Date.now() - 30 * minute).toUTCString()
      answers.stories = { body: [storyOf('1', { expiresAt }), storyOf('3')], headers: { date } }
      await look()
    },
    '1 3',
  ],
  [
    'are asked for again when the tray knows of more',
    async ({ answers, refreshTray }) => {
      // The longer answer alone changes nothing, as nobody asks for it. It is the tray's count of
      // 3 against the 2 stories known here that makes the list ask again.
      answers.stories = { body: [1, 2, 3].map(id => storyOf(String(id))) }
      answers.tray = [{ author: anna, storiesCount: 3, hasUnseen: true, lastStoryAt: storyOf('3').createdAt }]
      await refreshTray()
    },
    '1 2 3',
  ],
])('stories of today %s', async (_, happen, shown) => {
  const phone = await watchAnna()
  await happen(phone)
  await vi.waitFor(() => expect(phone.shown()).toBe(shown))
})

test('nothing is new any more once all was seen, in whatever order', async () => {
  const { answers, refreshTray, see, isNew } = await watchAnna()
  const { createdAt: lastStoryAt } = storyOf('2')
  answers.tray = [{ author: anna, storiesCount: 2, hasUnseen: true, lastStoryAt }]
  await refreshTray()
  // The newest story is seen first. That must not clear the mark, as story 1 is still unseen.
  see('2')
  expect(isNew()).toBe(true)
  see('1')
  // Checked without waiting: the tray has to follow as soon as the story is marked.
  expect(isNew()).toBe(false)
})

test('without a network, nobody is shown whose stories have run out since', async () => {
  collectReports()
  const files = memoryFiles()
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 60 * minute).toISOString()
  // With stories lasting 24 hours, the 25 of anna are too many and the 2 of boris are not.
  const tray = Object.entries({ anna: 25, boris: 2 }).map(([id, hours]) => ({
    author: { ...anna, id },
    storiesCount: 1,
    hasUnseen: true,
    lastStoryAt: hoursAgo(hours),
  }))
  // Starts a new phone at each call, but with the same `files`: what the first one keeps, the
  // second can read.
  const shown = async (reply: Reply) => {
    const network = new ScriptedNetwork(({ url }) => (url.endsWith('/stories') ? reply : { status: 404 }))
    const { scope, session } = startPhone(
      await secretsOf('mira'),
      override(fetchProvider, () => network.fetch),
      override(filesProvider, () => files),
    )
    await vi.waitFor(() => expect(session.state.phase).toBe('signedIn'))
    scope.listen(storyTrayProvider, () => {})
    const items = () => scope.read(storyTrayProvider).value?.items.map(({ author }) => author.id)
    await vi.waitFor(() => expect(items()).toBeDefined())
    return items()
  }
  // A fresh answer is shown whole, anna included, since only the kept page is filtered by age.
  // This call must come first, as it fills the files for the next one.
  expect(await shown({ body: { items: tray, nextCursor: null } })).toEqual(['anna', 'boris'])
  expect(await shown('lost')).toEqual(['boris'])
})
