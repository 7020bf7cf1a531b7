/*
 * Checks `DeviceSwitch` against a fake device whose opening and closing hang until the test calls
 * `finish`, so wishes, failures and losses can be placed in the middle of a step. Steps and
 * callbacks write to one log, and the tests compare its order. Fixed sequences come first, then
 * random ones.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { DeviceSwitch } from './device_switch'

/** A device that is lent once at a time, and takes until `finish` for each step. */
function setUp() {
  const log: string[] = []
  let inUse: string | undefined
  let finish: ((error?: Error) => void) | undefined
  let lose = () => {}
  const step = (name: string) =>
    new Promise<void>((resolve, reject) => {
      // A step that begins while another is unfinished fails here, which is how overlapping steps
      // are caught.
      expect(finish).toBeUndefined()
      log.push(name)
      finish = error => {
        finish = undefined
        if (error) reject(error)
        else resolve()
      }
    })
  const device = new DeviceSwitch<{ side: string }, string>({
    async open({ side }) {
      expect(inUse).toBeUndefined()
      await step(`open ${side}`)
      inUse = side
      return side
    },
    async close(side) {
      expect(side).toBe(inUse)
      // A failed closing frees the device as well: the switch has forgotten it by then and goes on
      // to open the next one, which expects nothing in use.
      await step(`close ${side}`).finally(() => {
        inUse = undefined
      })
    },
    watch(side, lost) {
      lose = () => lost(new Error(`${side} lost`))
    },
    settled: side => log.push(side ?? 'off'),
    failed: error => log.push((error as Error).message),
  })
  return {
    log,
    // Wraps each side in a new object, so two equal wishes are the same to the switch by their
    // members, not by identity.
    want: (side: string | undefined) => device.want(side === undefined ? undefined : { side }),
    lose: () => lose(),
    get isBusy() {
      return finish !== undefined
    },
    async finish(error?: Error) {
      finish?.(error)
      // All that follows by itself.
      await new Promise(setImmediate)
    },
  }
}

// In the last case 'front' is wished while 'back' opens. The opening runs to its end, the loop
// finds another wish, closes 'back' and opens 'front'; `settled` is told of 'front' alone.
test.each<[string, (string | undefined)[], string[]]>([
  ['back in time: neither closed nor opened twice', ['back', undefined, 'back'], ['open back', 'back']],
  ['no longer wanted: given back', ['back', undefined], ['open back', 'close back', 'off']],
  ['another one: one after the other', ['back', 'front'], ['open back', 'close back', 'open front', 'front']],
])('wishes while it opens, %s', async (_, wishes, steps) => {
  const phone = setUp()
  for (const wish of wishes) phone.want(wish)
  expect(phone.log).toHaveLength(1)
  while (phone.isBusy) await phone.finish()
  expect(phone.log).toEqual(steps)
})

test('a failure or a loss is told once, and the next wish tries again', async () => {
  const phone = setUp()
  phone.want('back')
  await phone.finish(new Error('held by another app'))
  phone.want('back')
  await phone.finish()
  phone.lose()
  phone.lose()
  await phone.finish()
  phone.want('back')
  await phone.finish()
  // The loss starts the closing before it is reported, hence 'close back' ahead of 'back lost'.
  // The second `lose` adds nothing, as the switch no longer holds that device.
  expect(phone.log).toEqual([
    ...['open back', 'held by another app', 'open back', 'back'],
    ...['close back', 'back lost', 'off', 'open back', 'back'],
  ])
})

test('whatever happens before, the latest wish comes true, and never two devices are open', async () => {
  const happening = fc.oneof(
    fc.constantFrom('front', 'back', undefined).map(side => ({ want: side })),
    fc.constantFrom('finish', 'fail', 'lose'),
  )
  await fc.assert(
    fc.asyncProperty(fc.array(happening), async happenings => {
      const phone = setUp()
      for (const each of happenings)
        if (typeof each === 'object') phone.want(each.want)
        else if (each === 'lose') phone.lose()
        else await phone.finish(each === 'fail' ? new Error('failed') : undefined)
      phone.want('last')
      while (phone.isBusy) await phone.finish()
      // A bare 'last' comes from `settled`; the opening itself logs 'open last'.
      expect(phone.log.at(-1)).toBe('last')
    }),
  )
})
