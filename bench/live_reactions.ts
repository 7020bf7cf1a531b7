// A stream over which as many reactions fly as may, beside the same one over which none does, with the processor slowed
// four times. Both take turns.
import { middleOf } from '../journeys/fingers'
import { atLeast } from './kit/budget'
import { openStream, row } from './kit/live_stream'

const rounds = 3
const budget = 0.9
const kinds = ['HEART', 'FIRE', 'LAUGH', 'WOW', 'CLAP', 'ROMA_FLAG']

const { page, stream, tell, moveDot, framesWhile, close } = await openStream()
const devtools = await page.context().newCDPSession(page)
const [x, y] = await middleOf(page.getByRole('button', { name: /^React/ }))
await moveDot()

/** Half a second of reactions by a full audience, and by the viewer's own thumb. */
async function react() {
  const now = Date.now()
  void tell('live:reactions', {
    streamId: stream.id,
    batchId: crypto.randomUUID(),
    windowStartedAt: new Date(now - 500).toISOString(),
    windowEndedAt: new Date(now).toISOString(),
    counts: Object.fromEntries(kinds.map(kind => [kind, 20])),
  })
  for (let i = 0; i < 8; i++) {
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] })
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  }
}

const rates = { none: [] as number[], most: [] as number[] }
for (let round = 0; round < rounds; round++) {
  rates.none.push(await framesWhile(async () => {}))
  rates.most.push(await framesWhile(react))
}
// The median of several turns, so that another program that disturbs one does not count.
const [none, most] = [rates.none, rates.most].map(all => all.sort((a, b) => a - b)[rounds >> 1]!)
row('Reactions over a stream', 'as many as may', 'none', 'ratio', 'budget')
row(
  'frames a second',
  most!.toFixed(1),
  none!.toFixed(1),
  (most! / none!).toFixed(2),
  atLeast(budget, most! / none!),
)
await close()
