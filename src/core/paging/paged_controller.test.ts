/*
 * Drives PagedController one step at a time and checks what its state shows and which cursors it
 * has asked for, in order. `Service` holds back each request until the test answers it, so that
 * answers can come late, fail, or cross with other wishes. In the big table a step is either a key
 * of `operations` or an arrow with the answer to the oldest open request, and `shown` turns the
 * resulting state into a line of text. The tests after it cover a kept first page, a pull that
 * fails, and, through `accountList` on a scripted network, a switch of accounts.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { controllerProvider, override } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import { type Reply, ScriptedNetwork } from '@/platform/http/scripted_network'
import { jwtSubject } from '../auth/login'
import { collectReports, secretsOf } from '../auth/testing'
import { ApiException } from '../network/api_exception'
import { path } from '../network/api_path'
import type { Page } from '../network/page'
import { apiClientProvider } from '../providers'
import { connectProvider } from '../realtime/connection'
import { ScriptedService } from '../realtime/testing'
import { startPhone } from '../testing'
import { accountList } from './account_list'
import { PagedController, type PagedSource } from './paged_controller'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

/** Rows are letters; '…' says that more follow. */
const pageOf = (text: string, nextCursor: string): Page<string> => {
  // 'a b …' gives the rows a and b with a cursor, '…' alone no rows but a cursor. An empty text
  // splits into one empty string, which must not become a row.
  const items = text.split(' ').filter(each => each && each !== '…')
  return text.endsWith('…') ? { items, nextCursor } : { items }
}

/** A service whose answers come when the test says so. */
class Service implements PagedSource<string> {
  /** The cursors asked for. */
  readonly requests: string[] = []
  /**
   * In the order of the requests. A request that is overtaken stays in here, and so takes the next
   * answer before the newer one does.
   */
  readonly #waiting: ((answer: string) => void)[] = []
  keptFirstPage?: () => Promise<Page<string>>
  /**
   * Rows that differ only in case count as one: after 'a b', the page 'b c c C' adds a single c.
   */
  keyOf = (row: string) => row.toLowerCase()

  /**
   * The default stands for a missing cursor, so loading the top of the list appears as 'first'
   * among the requests.
   */
  fetchPage = (cursor = 'first') => {
    this.requests.push(cursor)
    return new Promise<Page<string>>((resolve, reject) => {
      this.#waiting.push(answer => {
        // '410 feed_cursor_expired' becomes a status with a code, '500' a status alone. Letters
        // give NaN and an empty text 0, so both count as pages. The cursor is named after the last
        // row: in 'a b …' the third character from the end is b, which makes 'after b'.
        const [status, code] = answer.split(' ')
        if (answer === 'garbage') reject(new TypeError('not a page'))
        else if (Number(status))
          reject(new ApiException({ statusCode: Number(status), ...(code !== undefined && { code }) }))
        else resolve(pageOf(answer, `after ${answer.at(-3)}`))
      })
    })
  }

  /**
   * Throws when no request is open, so a step that expects a request which was not sent fails its
   * test.
   */
  answer = (text: string) => this.#waiting.shift()!(text)
}

function shown({ state }: PagedController<string>): string {
  const { value, error, busy } = state
  // Comes before the rows: a list that is busy shows none of them here, only whether it has any.
  if (busy) return value ? 'busy with rows' : 'busy'
  if (!value) return error instanceof ApiException ? `error ${error.statusCode}` : `error`
  // An `error` beside rows doesn't appear in the text; only a failed further page does, as
  // 'Retry'.
  return [...value.items, value.nextCursor && '…', value.loadMoreError !== undefined && 'Retry']
    .filter(Boolean)
    .join(' ')
}

/**
 * Even with 0 milliseconds, promises that are ready and timers that are due get their turn.
 */
const settled = (milliseconds = 0) => vi.advanceTimersByTimeAsync(milliseconds)

const operations = {
  more: list => list.loadMore(),
  retry: list => list.retry(),
  'retry more': list => list.retryMore(),
  pull: list => list.refresh(),
  news: list => list.upkeep.mayHaveChanged(),
  'it is opened': list => list.readSince(performance.now()),
  'line is back': list => {
    // Both calls belong to one step, and the table expects a single new request from them.
    list.lineIsBack()
    list.upkeep.mayHaveChanged()
  },
  'b goes': list => list.update(items => items.filter(each => each !== 'b')),
  'n comes': list => list.update(items => ['n', ...items]),
} satisfies Record<string, (list: PagedController<string>) => unknown>

/**
 * The names come from the object itself, so a misspelt operation in the table doesn't compile.
 */
type Step = keyof typeof operations | `→ ${string}`

// Names that begin with '…' continue the case above them. In 'news come page by page' the renewed
// top ends with a, so the rows behind it are asked for by 'after a' and no longer by the old
// 'after b'. The answer 'b c …' then moves the cursor for d on to 'after c'. That last request
// stays open, and d stays on the screen.
test.each<[what: string, steps: Step[], shows: string, requests: string[]]>([
  ['the first page loads by itself', [], 'busy', ['first']],
  ['an empty last page', ['→ '], '', ['first']],
  ['an empty page with more behind it', ['→ …'], '…', ['first']],
  ['further pages add only new rows', ['→ a b …', 'more', '→ b c c C …'], 'a b c …', ['first', 'after b']],
  ['many wishes for more are one', ['→ a …', 'more', 'more', 'more', '→ b'], 'a b', ['first', 'after a']],
  ['there is nothing after the last page', ['→ a', 'more'], 'a', ['first']],

  ['a first page that fails', ['→ 500'], 'error 500', ['first']],
  ['… and is asked for again', ['→ 500', 'retry'], 'busy', ['first', 'first']],
  ['… with success', ['→ 500', 'retry', '→ a'], 'a', ['first', 'first']],
  ['… also by whoever opens the list later', ['→ 500', 'it is opened'], 'busy', ['first', 'first']],
  ['whoever opens an old list reads it anew', ['→ a', 'it is opened', '→ n a'], 'n a', ['first', 'first']],
  ['a further page that fails keeps the rows', ['→ a …', 'more', '→ 500'], 'a … Retry', ['first', 'after a']],
  [
    '… and scrolling does not ask again',
    ['→ a …', 'more', '→ 500', 'more'],
    'a … Retry',
    ['first', 'after a'],
  ],
  [
    '… but "Retry" does',
    ['→ a …', 'more', '→ 500', 'retry more', '→ b'],
    'a b',
    ['first', 'after a', 'after a'],
  ],
  [
    'an unreadable page too waits for "Retry"',
    ['→ a …', 'more', '→ garbage', 'more'],
    'a … Retry',
    ['first', 'after a'],
  ],
  ['a list that is gone empties', ['→ a …', 'more', '→ 404'], 'error 404', ['first', 'after a']],
  ['… also when news are asked for', ['→ a', 'news', '→ 403'], 'error 403', ['first', 'first']],
  [
    'an expired cursor starts over quietly, whatever its status',
    ['→ a …', 'more', '→ b …', 'more', '→ 410 feed_cursor_expired'],
    'a b …',
    ['first', 'after a', 'after b', 'first'],
  ],
  [
    '… behind what is there',
    ['→ a …', 'more', '→ b …', 'more', '→ 410 feed_cursor_expired', '→ n a …', 'more', '→ b c'],
    'a b n c',
    ['first', 'after a', 'after b', 'first', 'after a'],
  ],

  [
    'a pull goes back to one page',
    ['→ a …', 'more', '→ b', 'pull', '→ c …'],
    'c …',
    ['first', 'after a', 'first'],
  ],
  ['a pull during the first load comes after it', ['pull', '→ a', '→ b'], 'b', ['first', 'first']],
  [
    'a pull overtakes a further page',
    ['→ a …', 'more', 'pull', '→ late', '→ c'],
    'c',
    ['first', 'after a', 'first'],
  ],
  [
    'news come page by page, and push the others on',
    ['→ a b …', 'more', '→ c d …', 'news', '→ n a …', 'news', '→ b c …'],
    'n a b c d …',
    ['first', 'after b', 'first', 'after a', 'after c'],
  ],
  [
    'many wishes for news are two',
    ['→ a', 'news', 'news', 'news', '→ b', '→ c'],
    'c',
    ['first', 'first', 'first'],
  ],
  ['news that fail change nothing', ['→ a …', 'news', '→ 500'], 'a …', ['first', 'first']],
  [
    '… until there is another reason',
    ['→ a …', 'news', '→ 500', 'news', '→ b'],
    'b',
    ['first', 'first', 'first'],
  ],
  ['… or has come meanwhile', ['→ a …', 'news', 'news', '→ 500', '→ b'], 'b', ['first', 'first', 'first']],
  [
    'more does not wait for news',
    ['→ a …', 'news', 'more', '→ a …', '→ b'],
    'a b',
    ['first', 'first', 'after a'],
  ],
  ['news wait for more', ['→ a …', 'more', 'news', '→ b'], 'a b', ['first', 'after a', 'first']],
  ['after a lost line the list loads by itself', ['→ 500', 'line is back', '→ a'], 'a', ['first', 'first']],
  [
    '… and its end may load again',
    ['→ a …', 'more', '→ 500', 'line is back', '→ a …', 'more', '→ b'],
    'a b',
    ['first', 'after a', 'first', 'after a'],
  ],

  ['a row that goes during the first load stays away', ['b goes', '→ a b'], 'a', ['first']],
  ['… during a further page', ['→ a …', 'more', 'b goes', '→ b c'], 'a c', ['first', 'after a']],
  ['… during a pull', ['→ a b', 'pull', 'b goes', '→ a b'], 'a', ['first', 'first']],
  ['… but not for ever', ['→ a b', 'b goes', 'pull', '→ a b'], 'a b', ['first', 'first']],
  ['a row that comes is there once', ['→ a …', 'more', 'n comes', '→ n b'], 'n a b', ['first', 'after a']],
])('%s', async (_, steps, shows, requests) => {
  collectReports()
  const service = new Service()
  const list = new PagedController(service)
  // Lets the first request go out before any step, which is why each list of requests begins with
  // 'first'.
  await settled()
  for (const step of steps) {
    // Not awaited: an operation may settle only with an answer that a later step gives. A
    // rejection is swallowed here, since the table judges by what shows.
    if (step in operations) Promise.resolve(operations[step as keyof typeof operations](list)).catch(() => {})
    else service.answer(step.slice(2))
    // Gives work that is put off for less than a second the time to start before the next step.
    await settled(1_000)
  }
  expect(shown(list)).toBe(shows)
  // The whole list is compared, so a request too many fails as well as one that is missing.
  expect(service.requests).toEqual(requests)
})

// With 'a b' the kept k disappears altogether. With '500' it stays, and 'Retry' shows only where a
// cursor says that more follows.
test.each([
  ['k …', 'a b', 'a b'],
  ['k …', '500', 'k … Retry'],
  // There is nothing behind this row that could be tried again.
  ['k', '500', 'k'],
])('a kept page "%s" shows until the service answers "%s"', async (kept, answer, shows) => {
  const service = new Service()
  // Has to be set before the controller is made, which starts loading by itself.
  service.keptFirstPage = async () => pageOf(kept, 'old')
  const list = new PagedController(service)
  await settled()
  expect(shown(list)).toBe(kept)
  // Settles without a request while the first page is still on its way: the kept cursor 'old' must
  // not turn up among the requests below.
  await list.loadMore()
  service.answer(answer)
  await settled()
  expect(shown(list)).toBe(shows)
  expect(service.requests).toEqual(['first'])
})

test('a pull that fails says so to the member who pulled', async () => {
  const service = new Service()
  const list = new PagedController(service)
  await settled()
  service.answer('a')
  // Kept, not awaited: it can settle only after the answer further down.
  const refresh = list.refresh()
  await settled()
  // No pause between this and the expectation: the rejection finds its handler already there, and
  // isn't reported as unhandled.
  service.answer('500')
  await expect(refresh).rejects.toMatchObject({ statusCode: 500 })
})

// Three ways to come late: with rows, with a failure, and with the status that empties a list.
test.each<Reply>([{ body: { items: [{ id: 'late' }] } }, 500, 404])(
  'another account starts with nothing of the last one, though %j comes late',
  async reply => {
    collectReports()
    // The executor below runs at once, so the real function is in place long before the switch
    // calls it.
    let answer = () => {}
    const late = new Promise<Reply>(resolve => {
      answer = () => resolve(reply)
    })
    const network = new ScriptedNetwork(({ headers, url }) => {
      // Only a further page has a cursor in its address. It hangs until `answer` is called, while
      // first pages are answered right away.
      if (url.includes('cursor')) return late
      // The row names the account whose token was sent, so a request with the wrong login would
      // show up in the states.
      const member = jwtSubject(headers.get('authorization')!.replace('Bearer ', ''))
      return { body: { items: [{ id: `friend of ${member}` }], nextCursor: 'next' } }
    })
    const { scope, session } = startPhone(
      await secretsOf('anna', 'boris'),
      override(fetchProvider, () => network.fetch),
      override(connectProvider, () => new ScriptedService().connect),
    )
    const friendsProvider = controllerProvider('friends', ref => {
      const api = ref.watch(apiClientProvider)
      // `accountList` watches the signed-in account, so the switch builds a new controller instead
      // of emptying the old one.
      return accountList<string>(ref, {
        fetchPage: cursor => api.getPage(path`/friends`, json => json.text('id'), { query: { cursor } }),
        keyOf: friend => friend,
      })
    })
    await settled()
    const states: string[] = []
    // Reads the controller anew each time, because after the switch it is another one.
    const look = () => states.push(shown(scope.read(friendsProvider.controller)))
    scope.listen(friendsProvider, look)
    // Listening tells of changes only; this call records the first 'busy'.
    look()
    await settled()
    void scope.read(friendsProvider.controller).loadMore()
    // The further page must be under way before the switch, or nothing could come late.
    await settled()
    const switched = session.switchAccount('anna')
    // Falls into the middle of the switch: it has begun, but is awaited only afterwards.
    answer()
    await switched
    await settled()
    // The second 'busy' matters most: 'busy with rows' there would mean that rows of boris
    // outlived the switch. Neither 'late' nor an error may appear between the states.
    expect(states).toEqual(['busy', 'friend of boris …', 'busy', 'friend of anna …'])
  },
)
