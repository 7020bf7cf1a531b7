/*
 * Drives a `Camera` over fake tracks through one story: a call takes the camera, a scanner takes
 * it over and gives it back, and then the track ends by itself. `shown` holds what each asker was
 * told last, so one comparison covers both.
 */
import { expect, test } from 'vitest'
import { Camera, type CameraError, type CameraWish } from './camera'

class Track extends EventTarget {
  isLive = true
  stop = () => {
    this.isLive = false
  }
}

test('who asks last has the camera, and gives it back; a lost one is told to who saw it', async () => {
  const tracks: Track[] = []
  const camera = new Camera(async ({ facing }) => {
    expect(tracks.some(each => each.isLive)).toBe(false)
    const track = new Track()
    tracks.push(track)
    // The fake stream carries its `facing`, which `see` reads back to tell whose picture arrived.
    return { facing, getTracks: () => [track] } as never
  })
  const shown = { call: 'off', scanner: 'off' }
  const ask = (name: keyof typeof shown, facing: CameraWish['facing']) =>
    camera.ask(
      { facing, width: 1280, height: 720 },
      {
        see: picture => {
          shown[name] = picture ? (picture as unknown as CameraWish).facing : 'off'
        },
        failed: error => {
          shown[name] = (error as CameraError).kind
        },
      },
    )
  const rest = () => new Promise(setImmediate)

  const endCall = ask('call', 'user')
  await rest()
  const endScanner = ask('scanner', 'environment')
  await rest()
  expect(shown).toEqual({ call: 'off', scanner: 'environment' })
  endScanner()
  await rest()
  expect(shown).toEqual({ call: 'user', scanner: 'off' })
  // This is the third track, opened when the call got the camera back. Its loss tells 'off' first,
  // then 'unavailable'.
  tracks.at(-1)!.dispatchEvent(new Event('ended'))
  await rest()
  expect(shown).toEqual({ call: 'unavailable', scanner: 'off' })
  expect(tracks.some(each => each.isLive)).toBe(false)
  endCall()
})
