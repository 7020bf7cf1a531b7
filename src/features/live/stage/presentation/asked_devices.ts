import { OwnCamera } from '@/core/livekit/own_camera'
import { OwnMicrophone } from '@/core/livekit/own_microphone'
import type { CameraWish } from '@/platform/capture/devices'
import type { LentDevice } from '@/platform/capture/lent_device'
import { hasWebRtc } from '@/platform/capture/web_rtc'
import { GuestTrouble } from '../domain/guest_trouble'

export type GuestMode = 'camera' | 'audio'

/**
 * Asks the browser for what a guest is going to send, in the moment in which they choose it. Whoever asks for the same
 * before this is given back has it without a second question.
 */
export async function askForDevices(
  mode: GuestMode,
  devices: { microphone: LentDevice<'voice'>; camera: LentDevice<CameraWish> },
): Promise<{ giveBack: () => void }> {
  if (!hasWebRtc()) throw new GuestTrouble('noRoom')
  const nobody = { changed() {}, lost() {} }
  const microphone = new OwnMicrophone(devices.microphone, true, nobody)
  const camera = new OwnCamera(devices.camera, nobody)
  const giveBack = () => {
    microphone.close()
    camera.turnOff()
  }
  const asked = await Promise.allSettled([microphone.open(), mode === 'camera' && camera.turnOn()])
  const refused = asked.findIndex(({ status }) => status === 'rejected')
  if (refused < 0) return { giveBack }
  giveBack()
  const { reason } = asked[refused] as PromiseRejectedResult
  throw new GuestTrouble(refused === 0 ? 'noMicrophone' : 'noCamera', reason)
}
