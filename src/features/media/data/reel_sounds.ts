import { sessionLeaseProvider } from '@/core/auth/session'
import { FormatError, type Json } from '@/core/json'
import { path } from '@/core/network/api_path'
import { download } from '@/core/network/download'
import { apiClientProvider } from '@/core/providers'
import { provider } from '@/platform/container/container'
import { fetchProvider } from '@/platform/http/fetch_transport'
import type { AudioEdit } from '../domain/edit/audio_edit'

/** What sounds in a published reel, for others to lay under their own. */
export interface ReelSound {
  /** The id of the reel's video. */
  readonly id: string
  readonly authorName: string
  readonly durationMs: number
}

export function readReelSound(json: Json): ReelSound {
  const durationMs = json.integer('durationMs')
  if (durationMs < 1) throw new FormatError('Invalid reel sound duration')
  return { id: json.text('id'), authorName: json.text('authorName'), durationMs }
}

interface SoundOrder {
  readonly titleOf: (sound: ReelSound) => string
  readonly signal: AbortSignal
}

/** Gets a whole sound, ready to lie under a video. Answers nothing when the account is another by then. */
export const importReelSoundProvider = provider('importReelSound', ref => {
  const api = ref.watch(apiClientProvider)
  const load = ref.watch(fetchProvider)
  const lease = ref.watch(sessionLeaseProvider)
  return async (id: string, { titleOf, signal }: SoundOrder): Promise<AudioEdit | undefined> => {
    if (!lease.isCurrent) return undefined
    const read = (json: Json) => ({ sound: readReelSound(json), url: json.text('url') })
    const { sound, url } = await api.getObject(path`/posts/reel-sounds/${id}`, read, { signal })
    const source = await download(load, url, signal)
    const duration = 1000 * sound.durationMs
    const whole = { start: 0, end: duration, duration, volume: 1, offset: 0 }
    return lease.isCurrent ? { source, title: titleOf(sound), ...whole } : undefined
  }
})
