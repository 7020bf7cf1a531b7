import { provider } from '@/platform/container/container'
import { openSoundPlayerProvider } from '@/platform/sound_player'

/** All gifts share one player. A phone that refuses leaves them silent. */
export const giftSoundProvider = provider(
  'giftSound',
  ref => {
    const player = ref.watch(openSoundPlayerProvider)()
    let address: string | undefined
    const stop = () => {
      if (!address) return
      player.release()
      URL.revokeObjectURL(address)
      address = undefined
    }
    return {
      /** From this moment of it on, in milliseconds. */
      play(sound: Blob, at: number) {
        stop()
        address = URL.createObjectURL(sound)
        player.load(address, at / 1000)
        player.play()
      },
      stop,
    }
  },
  { keepAlive: true },
)
