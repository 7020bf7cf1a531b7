/// <reference lib="webworker" />

import { FilmPainter } from './film_painter'
import type { Painting } from './film_painters'

let painter: FilmPainter

addEventListener('message', async ({ data }: MessageEvent<Painting | VideoFrame>) => {
  try {
    if (data instanceof VideoFrame) {
      const painted = await painter.paint(data)
      data.close()
      postMessage(painted, [painted])
    } else painter = new FilmPainter(data)
  } catch (error) {
    // Reaches the owner of this worker as its `error` event.
    reportError(error)
  }
})
