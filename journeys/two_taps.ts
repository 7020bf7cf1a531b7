import type { CDPSession, Locator } from '@playwright/test'

export type Point = readonly [x: number, y: number]

/** Two taps so close that they are one gesture, however long it takes until `between` is so. */
export async function tapTwice(devtools: CDPSession, [x, y]: Point, between: () => Promise<unknown>) {
  const start = Date.now() / 1000
  for (const timestamp of [start, start + 0.15]) {
    await devtools.send('Input.dispatchTouchEvent', {
      type: 'touchStart',
      touchPoints: [{ x, y }],
      timestamp,
    })
    await devtools.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp })
    await between()
  }
}

export const middleOf = async (target: Locator): Promise<Point> => {
  const { x, y, width, height } = (await target.boundingBox())!
  return [x + width / 2, y + height / 2]
}
