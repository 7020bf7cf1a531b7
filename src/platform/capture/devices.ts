import { provider } from '../container/container'
import { CaptureError, LentDevice } from './lent_device'

/** Which camera, and how good its picture should be. */
export interface CameraWish {
  readonly facing: 'user' | 'environment'
  readonly width: number
  readonly height: number
}

type Kind = 'audio' | 'video'
const others = { audio: 'video', video: 'audio' } as const

/** All that is asked for in the same moment: to the member it is one question. */
let question: { readonly wishes: MediaStreamConstraints; readonly answer: Promise<MediaStream> } | undefined

const answerTo = (wishes: MediaStreamConstraints) => navigator.mediaDevices.getUserMedia(wishes)

async function open(kind: Kind, wish: MediaTrackConstraints): Promise<MediaStreamTrack> {
  if (!question) {
    const wishes: MediaStreamConstraints = {}
    const answer = Promise.resolve().then(() => {
      question = undefined
      return answerTo(wishes)
    })
    question = { wishes, answer }
  }
  const { wishes, answer } = question
  wishes[kind] = wish
  try {
    const stream = await answer.catch(async error => {
      const isAlone = Object.keys(wishes).length === 1
      if (isAlone || (isDenial(error) && !(await mayBeAllowed(kind)))) throw error
      // Camera and microphone were asked for together, and the other one may be why it failed.
      return answerTo({ [kind]: wish })
    })
    return stream.getTracks().find(each => each.kind === kind)!
  } catch (error) {
    if (!(error instanceof DOMException)) throw error
    throw new CaptureError(isDenial(error) ? 'denied' : 'unavailable', error)
  }
}

const isDenial = (error: unknown) => error instanceof DOMException && error.name === 'NotAllowedError'

/** Reads the permission without asking the member. */
async function permissionFor(kind: Kind) {
  const name = (kind === 'audio' ? 'microphone' : 'camera') as PermissionName
  return (await navigator.permissions?.query({ name }).catch(() => undefined))?.state
}

/** Browsers refuse both when one is blocked, and then nobody was asked for the other. */
async function mayBeAllowed(kind: Kind) {
  const [own, other] = await Promise.all([permissionFor(kind), permissionFor(others[kind])])
  return own === 'granted' || (own === 'prompt' && other === 'denied')
}

export const cameraProvider = provider(
  'camera',
  () =>
    new LentDevice<CameraWish>(({ facing, width, height }) =>
      open('video', {
        facingMode: facing,
        width: { ideal: width },
        height: { ideal: height },
        frameRate: { ideal: 30 },
      }),
    ),
  { keepAlive: true },
)

/** Always opened for voices, so there is only one wish. */
export const microphoneProvider = provider(
  'microphone',
  () =>
    new LentDevice<'voice'>(() =>
      open('audio', { echoCancellation: true, noiseSuppression: true, autoGainControl: true }),
    ),
  { keepAlive: true },
)
