/*
 * Turns the works listed in the content folder into media in the storage and returns their new
 * ids, with captions for scenes. Most methods choose a work, by chance, by shape or simply the
 * next one, and pass it to #add, which registers it under a fresh id. Using a work twice therefore
 * gives two independent media. layTunes is different: it changes media that are already stored, so
 * it needs the ids of clips added before.
 */
import { fileURLToPath } from 'node:url'
import { clips, notes, photos, portraits, tunes } from '../../content/index'
import type { Chance } from '../../kit/random'
import { withTune } from './film_sounds'
import type { Storage } from './storage'

const types = {
  webp: 'image/webp',
  jpg: 'image/jpeg',
  png: 'image/png',
  webm: 'video/webm',
  mp4: 'video/mp4',
  m4a: 'audio/mp4',
}

interface Work {
  file: string
  width: number
  height: number
  blurhash: string
  durationMs?: number
  poster?: string
}

export interface Scene {
  mediaId: string
  caption: { en: string; ru: string }
}

function stored(file: string) {
  // The ending decides the type, so 01.webp becomes image/webp. An ending missing from the table
  // throws here, as nothing is found to take the type from.
  const mimeType = Object.entries(types).find(([ending]) => file.endsWith(`.${ending}`))![1]
  return { path: fileURLToPath(new URL(`../../content/${file}`, import.meta.url)), mimeType }
}

/** Hands out the painted pictures. Each use is a medium of its own, as if somebody had uploaded it. */
export class Album {
  /**
   * How many faces of each kind have been asked for, which is also the index of the next one.
   */
  readonly #faces = { woman: 0, man: 0 }

  constructor(
    private readonly storage: Storage,
    private readonly chance: Chance,
  ) {}

  /**
   * A poster is what makes a work a video; it becomes the thumbnail.
   */
  #add({ file, poster, width, height, blurhash, durationMs }: Work) {
    const medium = {
      id: this.chance.uuid(),
      kind: poster ? ('VIDEO' as const) : ('IMAGE' as const),
      file: stored(file),
      width,
      height,
      blurhash,
      ...(poster && { thumbnail: stored(poster) }),
      ...(durationMs && { durationMs }),
    }
    return this.storage.add(medium).id
  }

  /** A new face each time, as long as there are any. */
  face(gender: 'FEMALE' | 'MALE'): string | null {
    const looks = gender === 'FEMALE' ? 'woman' : 'man'
    // The counter moves on even past the last portrait, where the index finds nothing and the
    // answer is null.
    const portrait = portraits.filter(each => each.looks === looks)[this.#faces[looks]++]
    return portrait ? this.#add(portrait) : null
  }

  photo(): Scene | undefined {
    return this.#scene(photos)
  }

  clip(): Scene | undefined {
    return this.#scene(clips)
  }

  /** Of all photos the narrowest and the widest. */
  narrowAndWide(): string[] {
    // Sorts a copy, since the list is shared by the whole program. Width over height puts 600 by
    // 1200 (0.5) before 1600 by 900 (about 1.78).
    const byShape = [...photos].sort((a, b) => a.width / a.height - b.width / b.height)
    return [byShape[0]!, byShape.at(-1)!].map(each => this.#add(each))
  }

  photoOrClip(): Scene | undefined {
    return clips.length > 0 && this.chance.happens(0.15) ? this.clip() : this.photo()
  }

  notes(): string[] {
    return notes.map(({ file, ...note }) => {
      const medium = { id: this.chance.uuid(), kind: 'AUDIO' as const, file: stored(file), ...note }
      return this.storage.add(medium).id
    })
  }

  /** Lays one of the tunes under each of these clips. A clip is repeated until the tune is over. */
  layTunes(clipIds: readonly string[]) {
    for (const [i, { file, durationMs }] of tunes.entries()) {
      const clip = this.storage.find(clipIds[i] ?? '')
      // Tunes and clips are paired by position, and the first position without a usable clip ends
      // the whole loop. A clip that already has its tune is made on demand and has no path, so it
      // ends the loop too.
      if (!clip?.durationMs || !('path' in clip.file)) return
      const [{ path }, tune] = [clip.file, stored(file)]
      // Rounded up so that the pictures outlast the tune: 30,000 ms over a clip of 8,000 ms takes
      // 4 rounds, and the clip then lasts 32,000 ms.
      const rounds = Math.ceil(durationMs / clip.durationMs)
      let made: Promise<Buffer> | undefined
      clip.file = {
        mimeType: clip.file.mimeType,
        // The film is put together at the first request, and the kept promise lets later or
        // simultaneous requests share that work.
        make: () => (made ??= withTune(path, rounds, tune.path)),
      }
      clip.durationMs *= rounds
      clip.sound = { file: tune, durationMs }
    }
  }

  #scene(works: readonly (Work & Omit<Scene, 'mediaId'>)[]) {
    if (works.length === 0) return undefined
    const work = this.chance.pick(works)
    return { mediaId: this.#add(work), caption: work.caption }
  }
}
