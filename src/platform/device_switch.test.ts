/*
 * Checks the order of a switch's steps with a device that waits at each start and stop until the
 * test calls done. Steps and outcomes go into one log.
 */
import { expect, test, vi } from 'vitest'
import { DeviceSwitch } from './device_switch'

/** Each step of the device takes until `done`. */
function setUp() {
  const log: string[] = []
  let finish = (_error?: Error) => {}
  const step = (name: string) =>
    new Promise<void>((resolve, reject) => {
      log.push(name)
      finish = error => (error ? reject(error) : resolve())
    })
  const device = new DeviceSwitch({
    start: () => step('start').then(() => 'device'),
    stop: () => step('stop'),
    settled: it => log.push(it ? 'on' : 'off'),
    failed: error => log.push((error as Error).message),
  })
  const done = async (error?: Error) => {
    finish(error)
    await vi.waitFor(() => {})
  }
  return { device, log, done }
}

test.each([
  ['back in time: neither stopped nor started twice', [true, false, true], ['start', 'on']],
  ['no longer wanted: given back', [true, false], ['start', 'stop', 'off']],
])('wishes while it starts, %s', async (_, wishes, steps) => {
  const { device, log, done } = setUp()
  for (const wish of wishes) device.want(wish)
  expect(log).toEqual(['start'])
  await done()
  // Finishes the stop of the second case. In the first case no step is left, and resolving a
  // settled promise again does nothing.
  await done()
  expect(log).toEqual(steps)
})

test('a failure is told once, and the next wish tries again', async () => {
  const { device, log, done } = setUp()
  device.want(true)
  await done(new Error('held by another app'))
  expect(log).toEqual(['start', 'held by another app'])
  // Nothing is on, so this settles at once as off, and the switch is free again for the next wish.
  device.want(false)
  device.want(true)
  await done()
  expect(log.slice(2)).toEqual(['off', 'start', 'on'])
})
