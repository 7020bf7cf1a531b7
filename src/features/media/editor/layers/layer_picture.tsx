import { useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { Size } from '@/platform/photos/photo_edit'
import type { Frame } from '../../domain/edit/frame'
import { type Layer, viewOf } from '../../domain/edit/layers'
import { loadLettersOf } from './layer_text'
import styles from './layer_view.module.css'
import { Paper } from './paper'

interface LayerPictureProps {
  layers: readonly Layer[]
  frame: Frame
  /** The size of the whole picture, also where a frame shows a part of it. */
  size: Size
}

/** Shows texts and drawings that can't be changed here. */
export function LayerPicture(props: LayerPictureProps) {
  const { canvas } = usePaper(props)
  return <canvas ref={canvas} className={styles.layers} />
}

/** A canvas that fills its box, over a picture in this frame. */
export function usePaper({ layers, frame, size }: LayerPictureProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const paper = useRef<Paper>(undefined)
  const [shown, setShown] = useState<Size>()
  const view = useMemo(() => shown && viewOf(frame, size, shown), [frame, size, shown])
  /** Paints the layers anew, whatever a gesture has left on the canvas. */
  const redraw = useCallback(() => setShown(last => last && { ...last }), [])

  useLayoutEffect(() => {
    const element = canvas.current!
    const made = new Paper(element)
    paper.current = made
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = element
      setShown(last => (last?.width === width && last.height === height ? last : { width, height }))
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    // Phones take away what was drawn while the app is not in front.
    element.addEventListener('contextrestored', redraw)
    return () => {
      observer.disconnect()
      element.removeEventListener('contextrestored', redraw)
      made.dispose()
    }
  }, [redraw])

  useLayoutEffect(() => {
    if (!view || !shown) return undefined
    const show = () => paper.current!.show(layers, view, shown)
    show()
    let isCurrent = true
    void loadLettersOf(layers).then(isNew => isNew && isCurrent && show())
    return () => {
      isCurrent = false
    }
  }, [layers, view, shown])
  return { canvas, paper, view, redraw }
}
