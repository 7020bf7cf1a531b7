/*
 * Edits the start and end of a span in local state, and gives it to the caller only when the
 * header's action is pressed. Each drag passes through `trimmed`, and its result is both drawn and
 * sent to `look`, so the picture asked for belongs to the edge as it was accepted, not to where
 * the finger was.
 */
import { useState } from 'react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatMinutesSecondsTenths } from '@/core/l10n/time_formats'
import { type FilmCut, trimmed } from '../domain/edit/film_cut'
import type { OpenedFilm } from '../domain/edit/media_edit'
import { FilmStrip } from './film_strip'
import { type Edge, SpanHandles } from './span_handles'
import styles from './trim_sheet.module.css'

const trimTexts = texts({
  en: { title: 'Trim video', done: 'Done', start: 'Start', end: 'End' },
  ru: { title: 'Обрезка видео', done: 'Готово', start: 'Начало', end: 'Конец' },
})

export type FilmSpan = Pick<FilmCut, 'start' | 'end'>

/**
 * Rounds to thousandths before formatting: 1,234,567 reaches the formatter as 1235.
 */
const tenths = (micros: number) => formatMinutesSecondsTenths(Math.round(micros / 1000))

interface TrimSheetProps {
  film: OpenedFilm
  span: FilmSpan
  /** Shows the picture of the edge that is dragged. */
  look: (position: number) => void
  close: (span: FilmSpan) => void
}

/** The whole film, and what is kept of it. */
export function TrimSheet({ film, span, look, close }: TrimSheetProps) {
  const t = useTexts(trimTexts)
  // `span` is only the first value: a later change of that prop does not move the edges while the
  // sheet stays mounted.
  const [{ start, end }, setSpan] = useState(span)
  const { duration, mostDuration: most, places } = film
  const drag = (edge: Edge, place: number) => {
    const next = trimmed({ start, end }, edge, place, { duration, most, places })
    setSpan(next)
    look(next[edge])
  }
  return (
    <>
      <AppSheetHeader title={t.title} actionLabel={t.done} onAction={() => close({ start, end })} />
      <div className={styles.trim}>
        <p>
          {tenths(start)} – {tenths(end)}
          <span>{tenths(end - start)}</span>
        </p>
        <FilmStrip film={film} start={0} end={duration}>
          <SpanHandles total={duration} start={start} end={end} labels={t} text={tenths} drag={drag} />
        </FilmStrip>
      </div>
    </>
  )
}
