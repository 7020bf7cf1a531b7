import { afterAll, expect, test, vi } from 'vitest'

class Screen extends EventTarget {
  isConnected = true
  contains = () => true
  setPointerCapture() {}
}

const screen = new Screen()
vi.stubGlobal('document', screen)
const { followGesture } = await import('./gestures')
afterAll(() => void vi.unstubAllGlobals())

const finger = (type: string, x: number, y: number, pointerId = 1) =>
  screen.dispatchEvent(
    Object.assign(new Event(`pointer${type}`), {
      isPrimary: pointerId === 1,
      pointerId,
      button: 0,
      clientX: x,
      clientY: y,
    }),
  )

test.each<[string, [number, number], string[], string[]]>([
  ['a tap', [0, 0], ['ready', 'end'], []],
  ['another way', [0, 50], ['ready', 'end'], []],
  ['its way', [50, 0], ['ready', 'start', 'end'], ['start', 'end']],
])('a gesture ends only if it has begun: %s', (_, [x, y], prepared, plain) => {
  const heard = ['ready', 'start', 'end'] as const
  const follow = (names: readonly (typeof heard)[number][]) => {
    const log: string[] = []
    const listeners = Object.fromEntries(names.map(name => [name, () => void log.push(name)]))
    const stop = followGesture(screen as unknown as HTMLElement, {
      fits: (dx, dy) => dx > dy,
      end() {},
      ...listeners,
    })
    finger('down', 100, 100)
    finger('move', 100 + x, 100 + y)
    finger('up', 100 + x, 100 + y)
    stop()
    return log
  }
  expect(follow(heard)).toEqual(prepared)
  expect(follow(['start', 'end'])).toEqual(plain)
})

test('what has left the page under a finger hears only that it was broken off', () => {
  const [move, end] = [vi.fn(), vi.fn()]
  const stop = followGesture(screen as unknown as HTMLElement, { fits: () => true, move, end })
  finger('down', 100, 100)
  finger('move', 150, 100)
  screen.isConnected = false
  finger('move', 200, 100)
  finger('up', 200, 100)
  stop()
  screen.isConnected = true
  expect(move).toHaveBeenCalledTimes(1)
  expect(end.mock.calls).toEqual([[undefined]])
})

test('two fingers begin again only after both have left', () => {
  const start = vi.fn()
  const stop = followGesture(screen as unknown as HTMLElement, { fingers: 2, start, end() {} })
  const put = (id: number) => finger('down', 100, 100, id)
  const lift = (id: number) => finger('up', 100, 100, id)
  put(1)
  put(2)
  lift(2)
  put(2)
  expect(start).toHaveBeenCalledTimes(1)
  lift(2)
  lift(1)
  put(1)
  put(2)
  expect(start).toHaveBeenCalledTimes(2)
  lift(1)
  lift(2)
  stop()
})
