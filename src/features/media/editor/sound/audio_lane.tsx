/*
 * Shows the added sound on a lane as long as the cut video, and lets a member shift it or trim its
 * edges. Drags and keys become a changed audio edit that goes to the film editor, and the lane is
 * drawn again from what comes back. Playback is paused before a change by finger or key. The
 * waveform is refreshed when a drag ends, not during it, and can be requested again after an
 * error.
 */
import { AudioLines, RefreshCw, SlidersHorizontal } from 'lucide-react'
import { type KeyboardEvent, useEffect, useEffectEvent, useLayoutEffect, useRef } from 'react'
import { Button } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { followGesture } from '@/platform/touch/gestures'
import { type AudioEdit, lengthOf, movedTo, resized } from '../../domain/edit/audio_edit'
import type { OpenedFilm } from '../../domain/edit/media_edit'
import { filmEditorProvider } from '../film/film_editor'
import { minutes, Playhead } from '../film/playhead'
import { SpanHandles } from '../film/span_handles'
import { keySteps } from '../key_steps'
import styles from './audio_lane.module.css'
import { type AudioWaveform, barsOf } from './waveform'

const laneTexts = texts({
  en: {
    audio: 'Audio',
    move: 'Move audio track',
    excerpt: 'Track excerpt',
    start: 'Excerpt start',
    end: 'Excerpt end',
    retry: 'Retry',
  },
  ru: {
    audio: 'Звук',
    move: 'Переместить дорожку',
    excerpt: 'Фрагмент дорожки',
    start: 'Начало фрагмента',
    end: 'Конец фрагмента',
    retry: 'Повторить',
  },
})

interface AudioLaneProps {
  film: OpenedFilm
  audio: AudioEdit
  edit: () => unknown
}

/** The sound that lies under the video: its name moves it, its edges make it shorter and longer. */
export function AudioLane({ film, audio, edit }: AudioLaneProps) {
  const t = useTexts(laneTexts)
  const l10n = useLocalizations()
  const provider = filmEditorProvider(film)
  const editor = useOperations(provider)
  const { cut, waveform, waveformError, isWaveformLoading } = useWatch(provider)
  // The full width of the lane stands for this length, in microseconds. Handles, title and wave
  // all get the same number, so that their places agree.
  const length = lengthOf(cut)
  // Where the excerpt ends on the time scale of the video, not within the track.
  const placedEnd = audio.offset + lengthOf(audio)
  return (
    <div>
      <div className={styles.head}>
        <Title audio={audio} length={length} label={t.move} film={film} />
        <IconButton icon={SlidersHorizontal} label={t.audio} onClick={edit} />
      </div>
      <section className={styles.lane} aria-label={t.excerpt}>
        <Wave audio={audio} waveform={waveform} length={length} />
        <Playhead film={film} />
        <SpanHandles
          total={length}
          start={audio.offset}
          end={placedEnd}
          labels={t}
          text={minutes}
          begin={editor.pause}
          drag={(edge, place) => editor.setAudio(resized(audio, edge, place, length))}
          finish={editor.refreshWaveform}
        />
        {isWaveformLoading && <i className={styles.loading} />}
      </section>
      <div className={styles.foot}>
        <span>
          {minutes(audio.offset)} – {minutes(placedEnd)}
        </span>
        {waveformError !== undefined && (
          <Button
            kind="text"
            compact
            icon={<RefreshCw size={16} aria-hidden="true" />}
            onClick={editor.refreshWaveform}
          >
            {t.retry}
          </Button>
        )}
      </div>
      {waveformError !== undefined && (
        <p className={styles.error}>{userFacingMessage(l10n, waveformError)}</p>
      )}
    </div>
  )
}

function Title({
  audio,
  length,
  label,
  film,
}: {
  audio: AudioEdit
  length: number
  label: string
  film: OpenedFilm
}) {
  const editor = useOperations(filmEditorProvider(film))
  const title = useRef<HTMLDivElement>(null)
  // Each move changes the audio and renders again. Effect events read the newest audio without
  // being dependencies, so the gesture stays attached throughout the drag.
  const offset = useEffectEvent(() => audio.offset)
  const move = useEffectEvent((to: number) => editor.setAudio(movedTo(audio, to, length)))
  useEffect(() => {
    const element = title.current!
    // Finger and offset as they were when the drag began. Moves are reckoned from here and not
    // from the last move, so a finger that went past a limit and returns finds the track where it
    // was.
    let landed = { x: 0, offset: 0 }
    return followGesture(element, {
      // Only a drag that is more sideways than upright moves the track.
      fits: (dx, dy) => Math.abs(dx) > Math.abs(dy),
      start([finger]) {
        editor.pause()
        landed = { x: finger.clientX, offset: offset() }
      },
      // Pixels become time by the width of the title: with a video of 10 seconds and a title 400
      // wide, 40 pixels are 1,000,000 microseconds, or one second.
      move: ([finger]) => move(landed.offset + (length * (finger.clientX - landed.x)) / element.clientWidth),
      end: () => void editor.refreshWaveform(),
    })
  }, [editor, length])
  const step = (event: KeyboardEvent) => {
    const by = keySteps[event.key]
    // Keys without a step keep their usual effect, so Tab still leaves the slider.
    if (!by) return
    event.preventDefault()
    editor.pause()
    // One unit of a key step is a tenth of a second.
    move(audio.offset + by * 100_000)
  }
  return (
    <div
      ref={title}
      className={styles.title}
      role="slider"
      tabIndex={0}
      aria-label={`${audio.title}, ${label}`}
      aria-valuemin={0}
      aria-valuemax={length - lengthOf(audio)}
      aria-valuenow={audio.offset}
      aria-valuetext={minutes(audio.offset)}
      onKeyDown={step}
    >
      <AudioLines size={18} aria-hidden="true" />
      <span>{audio.title}</span>
    </div>
  )
}

/** How loud the excerpt is, at its place under the video. */
function Wave({
  audio,
  waveform,
  length,
}: {
  audio: AudioEdit
  waveform: AudioWaveform | undefined
  length: number
}) {
  const canvas = useRef<HTMLCanvasElement>(null)
  // A layout effect draws before the browser shows the new render, so the wave doesn't lag behind
  // the handles.
  useLayoutEffect(() => {
    const element = canvas.current!
    const paint = () => paintWave(element, audio, waveform, length)
    paint()
    // Phones take away what was drawn while the app is not in front.
    element.addEventListener('contextrestored', paint)
    return () => element.removeEventListener('contextrestored', paint)
  }, [audio, waveform, length])
  return <canvas ref={canvas} className={styles.wave} />
}

function paintWave(
  element: HTMLCanvasElement,
  audio: AudioEdit,
  waveform: AudioWaveform | undefined,
  length: number,
) {
  const [width, height] = [element.clientWidth, element.clientHeight]
  // Setting the size clears the canvas and resets its transform. That is why the scale is applied
  // anew on each paint, and why it comes after these lines. From then on, coordinates are in CSS
  // pixels.
  element.width = width * devicePixelRatio
  element.height = height * devicePixelRatio
  const pen = element.getContext('2d')!
  pen.scale(devicePixelRatio, devicePixelRatio)
  pen.fillStyle = pen.strokeStyle = getComputedStyle(element).color
  // With an offset of 2 seconds, an excerpt of 3 and a video of 10, a lane 400 wide gets a block
  // from 80 that is 120 wide.
  const left = (audio.offset * width) / length
  const block = (lengthOf(audio) * width) / length
  pen.globalAlpha = 0.15
  pen.beginPath()
  pen.roundRect(left, 1, block, height - 2, 6)
  pen.fill()
  pen.globalAlpha = 1
  // The pale block is drawn at once, the bars only when the waveform belongs to this very source.
  // After a track was replaced, the old waveform would show the wrong sound.
  if (waveform?.source !== audio.source) return
  // One bar for every 3 pixels, so 40 for a block of 120. A very narrow block still gets one,
  // which also keeps the division below from being by zero.
  const count = Math.max(1, Math.floor(block / 3))
  pen.lineWidth = 1.5
  pen.beginPath()
  for (const [i, bar] of barsOf(audio, waveform, count).entries()) {
    const x = left + ((i + 0.5) * block) / count
    // Reaches equally far up and down from the middle. At a height of 48, a bar of 1 reaches 18
    // each way, which leaves 6 free at both edges; silence still gives a dash one pixel high.
    const reach = Math.max(0.5, bar * (height / 2 - 6))
    pen.moveTo(x, height / 2 - reach)
    pen.lineTo(x, height / 2 + reach)
  }
  pen.stroke()
}
