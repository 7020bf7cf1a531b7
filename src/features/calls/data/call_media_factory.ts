import type { RoomListener } from '@/core/livekit/media_room'
import { cameraProvider, microphoneProvider } from '@/platform/capture/devices'
import { provider } from '@/platform/container/container'
import type { CallMedia } from '../domain/call_media'

/** What a room weighs is not there before the first call, but before the member has to wait for it. */
export const loadRooms = () => {
  const rooms = import('@/core/livekit/media_room')
  rooms.catch(() => {})
  return rooms
}

/** Makes the media of one call. */
export const callMediaFactoryProvider = provider('callMediaFactory', ref => {
  const microphone = ref.watch(microphoneProvider)
  const camera = ref.watch(cameraProvider)
  return async (): Promise<CallMedia> => {
    const rooms = loadRooms()
    const openRoom = async (listener: RoomListener) => new (await rooms).MediaRoom(listener)
    const { RoomCallMedia } = await import('./room_call_media')
    return new RoomCallMedia({ microphone, camera, openRoom })
  }
})
