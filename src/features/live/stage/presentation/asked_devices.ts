import type { OwnMedia } from '@/core/livekit/own_media'
import { hasWebRtc } from '@/platform/capture/web_rtc'
import { GuestTrouble } from '../../domain/guest_trouble'

export type GuestMode = 'camera' | 'audio'

/** Asks the browser for what a guest is going to send, in the moment in which they choose it. */
export async function askForDevices(own: OwnMedia) {
  if (!hasWebRtc()) throw new GuestTrouble('noRoom')
  const [microphone, camera] = await Promise.allSettled([own.openMicrophone(), own.openCamera()])
  if (microphone.status === 'rejected') throw new GuestTrouble('noMicrophone', microphone.reason)
  if (camera.status === 'rejected') throw new GuestTrouble('noCamera', camera.reason)
}
