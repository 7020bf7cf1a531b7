/*
 * Runs `LentDevice` and `BorrowedDevice` together over a fake camera that takes a turn of the
 * event loop to open. Each borrower records the side it sees, 'off', or the kind of error on a
 * loss, so a test can compare the whole history. `live` shows which tracks are still running.
 */
import { expect, test } from 'vitest'
import { BorrowedDevice } from './borrowed_device'
import { CaptureError, LentDevice } from './lent_device'
import { FakeTrack } from './testing'

const rest = () => new Promise(setImmediate)

/** A camera that looks wherever it is wished to, unless there is nothing on that side. */
function setUp() {
  const tracks: FakeTrack[] = []
  const live = () => tracks.filter(each => each.readyState === 'live')
  const missing = new Set<string>()
  const camera = new LentDevice<string>(async side => {
    // Checked at each opening: the track before must have ended by now.
    expect(live()).toEqual([])
    await rest()
    if (missing.has(side)) throw new CaptureError('unavailable')
    const track = new FakeTrack('video', side)
    tracks.push(track)
    return track.asTrack
  })
  const borrow = () => {
    const seen: string[] = []
    const device: BorrowedDevice<string> = new BorrowedDevice(camera, {
      changed: () => seen.push(device.track?.getSettings().facingMode ?? 'off'),
      lost: error => seen.push((error as CaptureError).kind),
    })
    return { seen, device }
  }
  return { live, missing, borrow, lose: () => live()[0]?.lose() }
}

test('who asks last has the camera, and gives it back; a lost one is told to who saw it', async () => {
  const { borrow, lose, live } = setUp()
  const [call, scanner] = [borrow(), borrow()]
  await call.device.open('user')
  await scanner.device.open('environment')
  scanner.device.close()
  // The fake camera spends one turn on opening, so a second one lets the returned track reach the
  // call.
  await rest()
  await rest()
  lose()
  expect(call.seen).toEqual(['user', 'off', 'user', 'off', 'unavailable'])
  expect(scanner.seen).toEqual(['environment', 'off'])
  expect(live()).toEqual([])
})

test('a camera turns without a gap for who sees it, and back when there is none on the other side', async () => {
  const { borrow, missing, live } = setUp()
  const { seen, device } = borrow()
  await device.open('user')
  await device.open('environment')
  missing.add('user')
  await expect(device.open('user')).rejects.toThrow(CaptureError)
  await rest()
  await rest()
  // The second 'environment' is a new track, opened again after the other side failed. No 'off'
  // stands between, so the borrower was not told of the gap.
  expect(seen).toEqual(['user', 'environment', 'environment'])
  device.close()
  await rest()
  expect(seen.at(-1)).toBe('off')
  expect(live()).toEqual([])
})

test('one that is closed while it comes goes back when it is there, and nobody waits for it', async () => {
  const { borrow, live } = setUp()
  const { seen, device } = borrow()
  const opening = device.open('user')
  device.close()
  // Settles because `close` settles whoever waits, although no track has come.
  await opening
  await rest()
  await rest()
  // Nothing was seen, and the track that arrived late has been stopped.
  expect([...seen, ...live()]).toEqual([])
})
