import { tellOfNewerBuildProvider } from '@/core/config/newer_build'
import type { RoomListener } from '@/core/livekit/media_room'
import { ApiException } from '@/core/network/api_exception'
import { cameraProvider, microphoneProvider } from '@/platform/capture/devices'
import { provider } from '@/platform/container/container'
import type { CallMedia } from '../domain/call_media'

/** Loads the code of calls: not before the first one is near, but before the member has to wait for it. */
export function loadCallMedia() {
  const files = [import('@/core/livekit/media_room'), import('./room_call_media')] as const
  for (const file of files) file.catch(() => {})
  return files
}

/** Makes the media of one call. */
export const callMediaFactoryProvider = provider('callMediaFactory', ref => {
  const microphone = ref.watch(microphoneProvider)
  const camera = ref.watch(cameraProvider)
  const tellIfMissing = ref.watch(tellOfNewerBuildProvider)
  return async (): Promise<CallMedia> => {
    const files = loadCallMedia()
    tellIfMissing(...files)
    // All of it, before the other one hears that somebody calls or has accepted: without it there is no talk.
    const [{ MediaRoom }, { RoomCallMedia }] = await Promise.all(files).catch(cause => {
      throw ApiException.ofFailure(cause)
    })
    const openRoom = async (listener: RoomListener) => new MediaRoom(listener)
    return new RoomCallMedia({ microphone, camera, openRoom })
  }
})
