import { provider } from '@/platform/container/container'
import { openSoundPlayerProvider } from '@/platform/sound/sound_player'

/** In milliseconds: nobody hears that a sound is so late. */
const unheard = 80

/** All gifts share one player. A phone that refuses leaves them silent. */
export const giftSoundProvider = provider(
  'giftSound',
  ref => {
    const player = ref.watch(openSoundPlayerProvider)()
    let address: string | undefined
    let letGo = () => {}
    const stop = () => {
      if (!address) return
      letGo()
      player.release()
      URL.revokeObjectURL(address)
      address = undefined
    }
    return {
      /** Within a tap: from then on, an iPhone lets gifts sound by themselves. */
      prepare() {
        if (!address) player.release()
        else if (!player.facts.hasEnded) player.play()
      },
      /** `place` is where the sound should be by now, in milliseconds. */
      play(sound: Blob, place: () => number) {
        stop()
        address = URL.createObjectURL(sound)
        const start = place() / 1000
        player.load(address, start)
        player.play()
        letGo = player.listen(() => {
          const { isPlaying, position } = player.facts
          if (!isPlaying || position <= start) return
          letGo()
          // A slow phone begins late, and jumps to where the sound should be.
          if (place() - position * 1000 > unheard) player.seek(place() / 1000)
        })
      },
      stop,
    }
  },
  { keepAlive: true },
)
