/*
 * Shows the editor's video in a box and, once there are colours to apply, draws it on a canvas
 * through a FilmScreen. If no screen can be opened, the canvas stays hidden and Coloured gets the
 * colours instead.
 */
import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { FilmScreen } from '@/platform/films/film_screen'
import type { ColourMatrix } from '../../domain/edit/colour_matrix'
import { Coloured } from '../picture/coloured'
import type { FilmEditor } from './film_editor'
import styles from './film_picture.module.css'

interface FilmPictureProps {
  editor: Pick<FilmEditor, 'showIn'>
  /** Absent when all colours stay. */
  colours: ColourMatrix | undefined
}

/** The moving picture of a film that is edited. It fills its box. */
export function FilmPicture({ editor, colours }: FilmPictureProps) {
  const place = useRef<HTMLDivElement>(null)
  const canvas = useRef<HTMLCanvasElement>(null)
  const screen = useRef<FilmScreen>(undefined)
  const [hasScreen, setHasScreen] = useState(true)
  // Has to stay ahead of the next effect, which looks for the video element that this call puts
  // into the box.
  useLayoutEffect(() => editor.showIn(place.current!), [editor])

  useLayoutEffect(() => {
    if (colours) {
      // Opened once and kept for later colours; after a failure, the next change of colours tries
      // again.
      screen.current ??= FilmScreen.open(place.current!.querySelector('video')!, canvas.current!)
      setHasScreen(screen.current !== undefined)
    }
    screen.current?.show(colours)
  }, [colours])
  useEffect(
    () => () => {
      screen.current?.close()
      screen.current = undefined
    },
    [],
  )

  return (
    <Coloured colours={hasScreen ? undefined : colours}>
      <div ref={place} className={styles.picture}>
        <canvas ref={canvas} hidden={!(colours && hasScreen)} />
      </div>
    </Coloured>
  )
}
