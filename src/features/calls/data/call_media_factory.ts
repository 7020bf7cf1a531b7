import type { RoomListener } from '@/core/livekit/media_room'
import { cameraProvider, microphoneProvider } from '@/platform/capture/devices'
import { provider } from '@/platform/container/container'
import type { CallMedia } from '../domain/call_media'

/** Makes the media of one call. What a room weighs comes with the first, while the browser still asks the member. */
export const callMediaFactoryProvider = provider('callMediaFactory', ref => {
  const microphone = ref.watch(microphoneProvider)
  const camera = ref.watch(cameraProvider)
  return async (): Promise<CallMedia> => {
    const rooms = import('@/core/livekit/media_room')
    rooms.catch(() => {})
    const openRoom = async (listener: RoomListener) => new (await rooms).MediaRoom(listener)
    const { RoomCallMedia } = await import('./room_call_media')
    return new RoomCallMedia({ microphone, camera, openRoom })
  }
})
