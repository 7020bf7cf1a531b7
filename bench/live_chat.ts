// An hour of busy chat in a stream: two lines a second, and what it costs. The frames are counted with the processor
// slowed four times, beside those of the same stream while nobody talks.

import { atLeast, atMost } from './kit/budget'
import { within } from './kit/expecting'
import { openStream, row } from './kit/live_stream'

/**
 * 2 lines × 3,600 seconds.
 */
const linesAnHour = 7_200
const authors = 40

const { page, stream, tell, moveDot, framesWhile, close } = await openStream()
const chat = page.getByRole('log')

/**
 * Shared by `say` and `sayMany`: the number of the last line sent, and so also how many have been
 * sent.
 */
let said = 0
async function say() {
  // Taken before anything is awaited, so calls that overlap still get different numbers.
  const number = ++said
  const author = { ...stream.host, id: `author ${number % authors}`, username: `author${number % authors}` }
  const message = {
    id: `f${String(number).padStart(8, '0')}`,
    streamId: stream.id,
    author: { ...author, displayName: `Author ${number % authors}` },
    text: number % 10 === 0 ? `Line ${number} for @author${(number + 1) % authors}` : `Line ${number}`,
    createdAt: new Date().toISOString(),
  }
  await tell('live:chat', { message })
}

/**
 * Sends the lines one after another, then waits until the last is in the document. "Attached" is
 * enough, because the line may lie outside the visible part of the list.
 */
async function sayMany(count: number) {
  for (let i = 0; i < count; i++) await say()
  await within('the last line', page.getByText(`Line ${said}`).first().waitFor({ state: 'attached' }))
}

const devtools = await page.context().newCDPSession(page)
async function heap() {
  // Without this, garbage not yet collected would count as memory that the chat keeps.
  await devtools.send('HeapProfiler.collectGarbage')
  return (await devtools.send('Runtime.getHeapUsage')).usedSize / 2 ** 20
}

row('The chat of a stream', 'measured', 'peer', 'budget')

await sayMany(1_000)
const early = await heap()
// 1,000 lines are out by now, so this sends the other 6,200.
await sayMany(linesAnHour - said)
const late = await heap()
const rows = await chat.locator('p').count()
// Far fewer than the 7,200 lines sent, so the figure holds only if old rows leave the document.
row('rows after an hour', `${rows}`, '', atMost(200, rows))
row(
  'heap after an hour',
  `${late.toFixed(1)} MiB`,
  `after 1,000 lines: ${early.toFixed(1)} MiB`,
  atMost(1, late - early, ' MiB more'),
)

/** Counts the rows that change while lines come: a row counts once for each line. */
const changed = await page.evaluateHandle(() => {
  // An object, not a bare number: the handle keeps hold of it, and the observer goes on adding to
  // it after this function has returned.
  const counted = { rows: 0 }
  new MutationObserver(records => {
    // One set for each batch of records, so a row that changes in several ways at once counts
    // once. Removed rows are not counted.
    const rows = new Set<Node>()
    for (const { target, addedNodes } of records) {
      for (const each of addedNodes) rows.add(each)
      // When text changes, the target is a text node, which has no `closest`, so the search starts
      // at its parent. A change to the list itself finds no row here, and its added nodes are
      // counted above.
      const row = (target instanceof Element ? target : target.parentElement)?.closest(
        '[role="log"] > div > *',
      )
      if (row) rows.add(row)
    }
    counted.rows += rows.size
  }).observe(document.querySelector('[role="log"]')!, { subtree: true, childList: true, characterData: true })
  return counted
})
await sayMany(100)
/**
 * 100 lines that touch 100 rows give 1.00, just within the budget. Redrawing one older row for
 * each line would give 2.00.
 */
const drawn = (await changed.evaluate(({ rows }) => rows)) / 100
row('rows drawn for a line', drawn.toFixed(2), '', atMost(1, drawn))

await moveDot()
/**
 * The quiet stream is measured first, with a callback that sends nothing, and is the measure for
 * the busy one.
 */
const quiet = await framesWhile(async () => {})
const busy = await framesWhile(say)
row(
  'frames a second',
  busy.toFixed(1),
  `nobody talks: ${quiet.toFixed(1)}`,
  `${atLeast(0.9, busy / quiet)} of that`,
)

await close()
