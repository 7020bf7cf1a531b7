import { type ReactNode, type Ref, useEffect } from 'react'
import { useOperations, useWatch } from '@/platform/container/react'
import { after } from '@/platform/time/timers'
import type { OpenedFilm } from '../../domain/edit/media_edit'
import { filmStillsProvider, stillNear } from './film_stills'
import styles from './film_strip.module.css'

const momentsOf = (start: number, end: number) =>
  Array.from({ length: 8 }, (_, i) => start + ((end - start) * i) / 7)

interface FilmStripProps {
  film: OpenedFilm
  /** The stretch that it shows. */
  start: number
  end: number
  ref?: Ref<HTMLDivElement>
  children?: ReactNode
}

/** A stretch of a film as eight pictures side by side. */
export function FilmStrip({ film, start, end, ref, children }: FilmStripProps) {
  const stills = useWatch(filmStillsProvider(film))
  const { ask } = useOperations(filmStillsProvider(film))
  // Not at once: while a finger drags the stretch, it would ask for new pictures at each step.
  useEffect(() => after(100, () => void ask(momentsOf(start, end))), [ask, start, end])
  return (
    <div ref={ref} className={styles.strip}>
      <div className={styles.tiles}>
        {momentsOf(start, end).map(moment => {
          const still = stillNear(stills, moment)
          return <i key={moment} style={still && { backgroundImage: `url("${still.address}")` }} />
        })}
      </div>
      {children}
    </div>
  )
}
