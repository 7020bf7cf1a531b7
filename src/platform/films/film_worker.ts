/// <reference lib="webworker" />

import { copyPicturesOfAndroid } from './android_pictures'
import { cutSound, durationOf } from './cut_sound'
import { inspect, look } from './film_input'
import type { FilmAnswer, FilmJob, MixOrder } from './film_jobs'
import { problemOf } from './film_jobs'
import { FilmProblem } from './film_problem'
import { renderFilm } from './film_renderer'
import type { MixedSound } from './mix'

copyPicturesOfAndroid()

// Takes exactly one job, because `once` removes the listener. A later message, such as the mixed
// sound, is therefore never read as a job.
addEventListener(
  'message',
  async ({ data }: MessageEvent<FilmJob>) => {
    // The key that is present tells the kind of job; whatever has none of the first four is
    // rendered.
    try {
      if ('inspect' in data) answer({ done: await inspect(data.inspect) })
      else if ('look' in data) answer({ done: await look(data.look, data.times, still => answer({ still })) })
      else if ('soundDuration' in data) answer({ done: await durationOf(data.soundDuration) })
      else if ('cut' in data) answer({ done: await cutSound(data.cut, data.span) })
      else {
        const onProgress = (progress: number) => answer({ progress })
        answer({ done: await renderFilm(data.render, data.edit, { onProgress, mix }) })
      }
    } catch (error) {
      // A `FilmProblem` keeps its kind and code. Another error gets the kind that belongs to the
      // job and its own name as the code, such as `TypeError`.
      const { kind, code } =
        error instanceof FilmProblem
          ? error
          : new FilmProblem(problemOf(data), error instanceof Error ? error.name : 'Error')
      answer({ problem: kind, ...(code !== undefined && { code }) })
    }
  },
  { once: true },
)

const answer = (message: FilmAnswer) => postMessage(message)

/**
 * Listens before it asks, and takes the next message as the answer. It never rejects: when mixing
 * fails, the page ends this worker.
 */
const mix = (order: MixOrder) =>
  new Promise<MixedSound>(resolve => {
    addEventListener('message', ({ data }: MessageEvent<MixedSound>) => resolve(data), { once: true })
    answer({ mix: order })
  })
