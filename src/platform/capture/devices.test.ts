/*
 * Checks how the camera and microphone providers share one question to the member, and what each
 * does when that question fails. A fake `navigator` answers according to what is wrong with each
 * device and records what it was asked. The result lists those questions, then the outcome for the
 * microphone and for the camera.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { createScope } from '../container/container'
import { BorrowedDevice } from './borrowed_device'
import { cameraProvider, microphoneProvider } from './devices'
import { FakeTrack } from './testing'

afterEach(() => void vi.unstubAllGlobals())

/**
 * An 'unasked' device has no failure of its own: asking for it works, but its permission still
 * reads 'prompt'.
 */
const failures = { blocked: 'NotAllowedError', missing: 'NotFoundError', unasked: undefined }
const permissions = { blocked: 'denied', missing: 'granted', unasked: 'prompt' }
const none = { changed() {}, lost() {} }

/** `phone`: what stands in the way of each device. Returns what the member was asked, and what came of it. */
async function askForBoth(phone: Partial<Record<'audio' | 'video', keyof typeof failures>>) {
  const asked: string[] = []
  const names: Record<string, 'audio' | 'video'> = { microphone: 'audio', camera: 'video' }
  vi.stubGlobal('navigator', {
    permissions: {
      query: async ({ name }: { name: string }) => ({
        state: permissions[phone[names[name]!] ?? 'missing'],
      }),
    },
    mediaDevices: {
      async getUserMedia(wishes: MediaStreamConstraints) {
        const kinds = Object.keys(wishes) as ('audio' | 'video')[]
        asked.push(kinds.sort().join(' and '))
        // One failing kind refuses the whole request, so a blocked camera takes the microphone
        // down with it when both are asked for.
        const why = kinds.map(kind => phone[kind] && failures[phone[kind]]).find(Boolean)
        if (why) throw new DOMException('', why)
        return { getTracks: () => kinds.map(kind => new FakeTrack(kind)) }
      },
    },
  })
  const scope = createScope()
  const microphone = new BorrowedDevice(scope.read(microphoneProvider), none)
  const camera = new BorrowedDevice(scope.read(cameraProvider), none)
  // Neither opening waits for the other, because the shared question takes in what is wished in
  // the same moment.
  const ends = await Promise.allSettled([
    microphone.open('voice'),
    camera.open({ facing: 'user', width: 1280, height: 720 }),
  ])
  return [asked, ...ends.map(end => (end.status === 'rejected' ? end.reason.kind : 'open'))]
}

// With a missing camera the joint question fails without a denial, so each kind asks again alone.
// With a blocked one, only the microphone does: its permission is 'granted', or 'prompt' beside a
// denied camera.
test.each<[string, Parameters<typeof askForBoth>[0], Awaited<ReturnType<typeof askForBoth>>]>([
  ['both are one question', {}, [['audio and video'], 'open', 'open']],
  [
    'a missing camera takes no microphone along',
    { video: 'missing' },
    [['audio and video', 'audio', 'video'], 'open', 'unavailable'],
  ],
  ['nor does a blocked one', { video: 'blocked' }, [['audio and video', 'audio'], 'open', 'denied']],
  [
    'and the member is asked for the other',
    { video: 'blocked', audio: 'unasked' },
    [['audio and video', 'audio'], 'open', 'denied'],
  ],
  [
    'who refuses both is not asked again',
    { audio: 'blocked', video: 'blocked' },
    [['audio and video'], 'denied', 'denied'],
  ],
])('%s', async (_, phone, expected) => {
  expect(await askForBoth(phone)).toEqual(expected)
})
