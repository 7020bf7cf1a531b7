/** What something needs the phone's sound for; who stands later in this list is stronger. */
const uses = ['ambient', 'playback', 'play-and-record'] as const

export type SoundUse = (typeof uses)[number]

const claims = new Set<{ readonly use: SoundUse }>()

/**
 * How an iPhone treats what sounds here: 'ambient' is mute with the phone, 'playback' is not, and only beside
 * 'play-and-record' a microphone hears. There is one such setting for the whole page. So everybody claims what they
 * need, for as long as they need it, and the strongest claim holds. Returns what ends it.
 */
export function claimSound(use: SoundUse) {
  const claim = { use }
  claims.add(claim)
  applyStrongest()
  return () => {
    if (claims.delete(claim)) applyStrongest()
  }
}

/** A player claims the sound by itself from now on, whenever it can be heard. */
export function claimSoundWhileHeard(player: HTMLMediaElement) {
  let end: (() => void) | undefined
  const follow = () => {
    if (!(player.paused || player.muted)) end ??= claimSound('playback')
    else {
      end?.()
      end = undefined
    }
  }
  for (const change of ['play', 'pause', 'volumechange', 'emptied']) player.addEventListener(change, follow)
}

function applyStrongest() {
  const { audioSession } = navigator as { audioSession?: { type: SoundUse | 'auto' } }
  if (!audioSession) return
  audioSession.type = uses.findLast(use => [...claims].some(claim => claim.use === use)) ?? 'auto'
}
