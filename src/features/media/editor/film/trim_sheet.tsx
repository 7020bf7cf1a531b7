/*
 * Lets the user choose which span of a film is kept. The span lives in local state: a dragged edge
 * or a shift of the whole span is first fitted to the limits of the film, then stored, and the
 * picture is sent to the edge that moved. The caller gets the span only when Done passes it to
 * close.
 */
import { type CSSProperties, useState } from 'react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatMinutesSecondsTenths } from '@/core/l10n/time_formats'
import { type FilmSpan, laidAt, surroundingsOf, trimmed } from '../../domain/edit/film_cut'
import type { OpenedFilm } from '../../domain/edit/media_edit'
import { FilmStrip } from './film_strip'
import { SeekStrip } from './seek_strip'
import { type Edge, SpanHandles } from './span_handles'
import styles from './trim_sheet.module.css'

/**
 * The start and end texts also serve as handle labels, because the whole object goes to
 * SpanHandles as labels. Their keys must stay the same as the values of Edge.
 */
const trimTexts = texts({
  en: { title: 'Trim video', done: 'Done', start: 'Start', end: 'End', place: 'Position in the video' },
  ru: { title: 'Обрезка видео', done: 'Готово', start: 'Начало', end: 'Конец', place: 'Место в видео' },
})

/**
 * Takes microseconds and hands on whole milliseconds: 1_250_400 becomes 1250.
 */
const tenths = (micros: number) => formatMinutesSecondsTenths(Math.round(micros / 1000))

interface TrimSheetProps {
  film: OpenedFilm
  span: FilmSpan
  /** Shows the picture of the edge that is dragged. */
  look: (position: number) => void
  close: (span: FilmSpan) => void
}

/** The whole film, and what is kept of it. For a long film, a second strip shows that part enlarged. */
export function TrimSheet({ film, span, look, close }: TrimSheetProps) {
  const t = useTexts(trimTexts)
  // The span prop is only the first value; a later change of it does not reach kept.
  const [kept, setKept] = useState(span)
  const { duration, mostDuration: most, places } = film
  const limits = { duration, most, places }
  // If most were 60 seconds, a film of 120 seconds would still have one strip, and one of 121
  // seconds would have two.
  const isLong = duration > 2 * most
  /** While a finger holds an edge, the strip below it stays. */
  const [held, hold] = useState<FilmSpan>()
  const [isSeeking, setIsSeeking] = useState(false)
  // The surroundings depend on kept, which changes with each move of a dragged edge. Without the
  // held stretch, the strip would shift under the finger and the same pixel would mean another
  // place.
  const shown = held ?? (isLong ? surroundingsOf(kept, duration) : { start: 0, end: duration })
  const length = shown.end - shown.start

  // A shift of the whole span names no edge, so the picture then follows its start.
  const change = (next: FilmSpan, edge: Edge = 'start') => {
    setKept(next)
    look(next[edge])
  }
  const drag = (edge: Edge, place: number) => {
    // Handles count from the start of the shown stretch. When 30 to 50 seconds are shown, a place
    // at 5 seconds is 35 in the film, and one at -2 is held at 30.
    const within = shown.start + Math.max(0, Math.min(length, place))
    change(trimmed(kept, edge, within, limits), edge)
  }
  return (
    <>
      <AppSheetHeader title={t.title} actionLabel={t.done} onAction={() => close(kept)} />
      <div className={styles.trim} data-looks-behind={held || isSeeking ? '' : undefined}>
        <p>
          {tenths(kept.start)} – {tenths(kept.end)}
          <span>{tenths(kept.end - kept.start)}</span>
        </p>
        {isLong && (
          <SeekStrip
            film={film}
            label={t.place}
            start={0}
            end={duration}
            position={kept.start}
            seek={place => {
              // SeekStrip tells of no beginning, so each seek sets this again; finish clears it,
              // after a key step too.
              setIsSeeking(true)
              change(laidAt(kept, place, limits))
            }}
            finish={() => setIsSeeking(false)}
          >
            <i
              className={styles.kept}
              style={{ '--start': kept.start / duration, '--end': kept.end / duration } as CSSProperties}
            />
          </SeekStrip>
        )}
        <FilmStrip film={film} start={shown.start} end={shown.end}>
          <SpanHandles
            total={length}
            start={kept.start - shown.start}
            end={kept.end - shown.start}
            labels={t}
            text={place => tenths(shown.start + place)}
            begin={() => hold(shown)}
            drag={drag}
            finish={() => hold(undefined)}
          />
        </FilmStrip>
      </div>
    </>
  )
}
