import type { CDPSession, Locator } from '@playwright/test'

export type Point = readonly [x: number, y: number]

/** So many of the next presses belong to one gesture with the one before them: else each would be one of its own. */
export const pressTogether = (devtools: CDPSession, more: number) =>
  devtools.send('Runtime.evaluate', { expression: `pressTogether(${more})` })

/** Two taps so close that they are one gesture, however long it takes until `between` is so. */
export async function tapTwice(devtools: CDPSession, [x, y]: Point, between: () => Promise<unknown>) {
  await pressTogether(devtools, 1)
  const start = Date.now() / 1000
  const tap = async (timestamp: number) => {
    await devtools.send('Input.dispatchTouchEvent', {
      type: 'touchStart',
      touchPoints: [{ x, y }],
      timestamp,
    })
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp })
  }
  await tap(start)
  await between()
  await tap(start + 0.15)
}

/** Draws with as many fingers as there are ways, in a tenth of a second on any machine: who takes longer has rested first. */
export async function draw(devtools: CDPSession, ...ways: { from: Point; to: Point }[]) {
  const start = Date.now() / 1000
  for (let part = 0; part <= 1; part += 0.125)
    await devtools.send('Input.dispatchTouchEvent', {
      type: part ? 'touchMove' : 'touchStart',
      touchPoints: ways.map(({ from, to }, id) => ({
        x: from[0] + (to[0] - from[0]) * part,
        y: from[1] + (to[1] - from[1]) * part,
        id,
      })),
      timestamp: start + part / 10,
    })
  await devtools.send('Input.dispatchTouchEvent', {
    type: 'touchEnd',
    touchPoints: [],
    timestamp: start + 0.1,
  })
}

/**
 * A quick stroke and a tap elsewhere, as fast as a thumb on any machine. `later`: for the page, the tap comes so many
 * milliseconds after the stroke.
 */
export async function flickAndTap(devtools: CDPSession, from: Point, to: Point, tap: Point, later = 50) {
  const start = Date.now() / 1000
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', after: number, [x, y]: Point) =>
    devtools.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x, y }],
      timestamp: start + after / 1000,
    })
  for (let part = 0; part <= 1; part += 0.125)
    await touch(part ? 'touchMove' : 'touchStart', part * 100, [
      from[0] + (to[0] - from[0]) * part,
      from[1] + (to[1] - from[1]) * part,
    ])
  await touch('touchEnd', 101, to)
  await touch('touchStart', 101 + later, tap)
  await touch('touchEnd', 141 + later, tap)
}

export const middleOf = async (target: Locator): Promise<Point> => {
  const { x, y, width, height } = (await target.boundingBox())!
  return [x + width / 2, y + height / 2]
}
