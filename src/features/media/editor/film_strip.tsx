/*
 * Draws a stretch of film as a row of stills, with the children in the same element, the one that
 * ref points to. The stills are watched, so tiles that are still empty fill in as pictures arrive.
 */
import type { ReactNode, Ref } from 'react'
import { useWatch } from '@/platform/container/react'
import type { OpenedFilm } from '../domain/edit/media_edit'
import { filmStillsProvider, stillAt } from './film_stills'
import styles from './film_strip.module.css'

const tiles = [0, 1, 2, 3, 4, 5, 6, 7]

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
  return (
    <div ref={ref} className={styles.strip}>
      <div className={styles.tiles}>
        {tiles.map(i => {
          // Dividing by 7 puts the first tile at start and the eighth at end: from 0 to 70
          // seconds, tile 3 asks for 30. In a short stretch, neighbours may share a still.
          const still = stillAt(stills, start + ((end - start) * i) / 7, film)
          return (
            <i key={i} style={still === undefined ? undefined : { backgroundImage: `url("${still}")` }} />
          )
        })}
      </div>
      {children}
    </div>
  )
}
