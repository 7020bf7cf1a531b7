import { useLayoutEffect, useRef } from 'react'
import type { FilmEditor } from './film_editor'
import styles from './film_picture.module.css'

/** The moving picture of a film that is edited. It fills its box. */
export function FilmPicture({ editor }: { editor: Pick<FilmEditor, 'showIn'> }) {
  const place = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => editor.showIn(place.current!), [editor])
  return <div ref={place} className={styles.picture} />
}
