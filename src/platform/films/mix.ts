/*
 * Mixes the film's own sound and an added one into two channels, each through a gain of its own.
 * It runs on the page, as workers have no `OfflineAudioContext`.
 */
import { decodeExcerpt, soundRate } from './excerpt'
import type { FilmEdit } from './film_edit'
import type { MixOrder } from './film_jobs'

export interface MixedSound {
  readonly channels: readonly Float32Array<ArrayBuffer>[]
}

/** What sounds in the finished film, from its first picture to its last. */
export async function mixSound(
  order: MixOrder,
  { start, end, volume, added }: FilmEdit,
): Promise<MixedSound> {
  // At least one moment, because a context of length 0 is refused.
  const length = Math.max(1, Math.floor(((end - start) / 1e6) * soundRate))
  const context = new OfflineAudioContext(2, length, soundRate)
  const parts = [
    { excerpt: order.own, volume, offset: 0 },
    { excerpt: order.added, volume: added?.volume ?? 0, offset: added?.offset ?? 0 },
  ]
  for (const { excerpt, volume, offset } of parts) {
    if (!excerpt) continue
    const gain = new GainNode(context, { gain: volume })
    gain.connect(context.destination)
    const sound = new AudioBufferSourceNode(context, { buffer: await decodeExcerpt(excerpt) })
    sound.connect(gain)
    // An offset of 1_500_000 starts after 1.5 seconds; what passes the end is cut off.
    sound.start(offset / 1e6)
  }
  const mixed = await context.startRendering()
  // Copies, whose buffers can be transferred to the worker.
  return { channels: [0, 1].map(channel => mixed.getChannelData(channel).slice()) }
}
