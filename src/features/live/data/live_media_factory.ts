import { tellOfNewerBuildProvider } from '@/core/config/newer_build'
import type { RoomListener } from '@/core/livekit/media_room'
import { provider } from '@/platform/container/container'
import { encodesVp9 } from '@/platform/video/codecs'
import { type LiveMedia, LiveMediaException } from '../domain/live_media'

/** Makes the media of one host, or of one attempt to watch. The code of rooms is loaded with the first. */
export const liveMediaFactoryProvider = provider('liveMediaFactory', ref => {
  const tellIfMissing = ref.watch(tellOfNewerBuildProvider)
  return async (): Promise<LiveMedia> => {
    const code = import('@/core/livekit/media_room')
    const media = import('./room_live_media')
    tellIfMissing(code, media)
    const openRoom = async (listener: RoomListener) => {
      const [{ MediaRoom, streamRoom }, efficientVp9] = await Promise.all([code, encodesVp9()])
      return new MediaRoom(listener, streamRoom(efficientVp9))
    }
    const { RoomLiveMedia } = await media.catch(cause => {
      throw new LiveMediaException('not loaded', { cause })
    })
    return new RoomLiveMedia(openRoom)
  }
})
