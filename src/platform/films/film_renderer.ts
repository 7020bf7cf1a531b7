/*
 * Makes the finished MP4 from a film and its edit, wholly in memory. Pictures and sound are
 * prepared first, because their tracks must be added before the output starts; only then do both
 * run and fill them.
 */
import { BufferTarget, Mp4OutputFormat, Output } from 'mediabunny'
import { sha256 } from '../files/sha256'
import type { FilmEdit } from './film_edit'
import { readFilm } from './film_input'
import type { MixOrder, RenderedFilm } from './film_jobs'
import { picturesFor } from './film_pictures'
import { soundFor } from './film_sound'
import type { MixedSound } from './mix'

interface Surroundings {
  readonly onProgress: (fraction: number) => void
  readonly mix: (order: MixOrder) => Promise<MixedSound>
}

export const renderFilm = (film: Blob, edit: FilmEdit, { onProgress, mix }: Surroundings) =>
  readFilm(film, async (track, input): Promise<RenderedFilm> => {
    const pictures = await picturesFor(track, edit, onProgress)
    const sound = await soundFor(input, edit, mix)
    const target = new BufferTarget()
    // Keeps all the media until the end, so that the index can be written before it.
    const output = new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target })
    output.addVideoTrack(pictures.source, pictures.about)
    if (sound) output.addAudioTrack(sound.source)
    await output.start()
    // Both run side by side, and if either fails, so does the whole film.
    const [cover] = await Promise.all([pictures.run(), sound?.run()])
    // The target has no buffer before this is done.
    await output.finalize()
    const { width, height } = pictures
    return {
      content: new Blob([target.buffer!], { type: 'video/mp4' }),
      width,
      height,
      durationMs: Math.round((edit.end - edit.start) / 1000),
      sha256: await sha256(target.buffer!),
      cover,
    }
  })
