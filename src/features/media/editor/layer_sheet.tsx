import { useEffectEvent, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { Size } from '@/platform/photos/photo_edit'
import { type Affine, inTurn, scale } from '../domain/edit/affine'
import type { Frame } from '../domain/edit/frame'
import { type Layer, viewOf } from '../domain/edit/layers'
import { paintLayers } from './layer_painter'
import { loadLettersOf } from './layer_text'
import styles from './layer_view.module.css'

interface LayerSheetProps {
  layers: readonly Layer[]
  frame: Frame
  /** Of the whole picture. */
  size: Size
}

/** Texts and drawings, and nothing to be done with them. */
export function LayerSheet(props: LayerSheetProps) {
  const { canvas } = useSheet(props)
  return <canvas ref={canvas} className={styles.layers} />
}

/** A canvas that fills its box, over a picture in this frame. */
export function useSheet({ layers, frame, size }: LayerSheetProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const [shown, setShown] = useState<Size>()
  const view = useMemo(() => shown && viewOf(frame, size, shown), [frame, size, shown])

  useLayoutEffect(() => {
    const element = canvas.current!
    const measure = () => {
      const { clientWidth: width, clientHeight: height } = element
      setShown(last => (last?.width === width && last.height === height ? last : { width, height }))
    }
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(element)
    return () => {
      observer.disconnect()
      // An iPhone counts the memory of all canvases together, and frees it late.
      element.width = element.height = 0
    }
  }, [])

  const paint = useEffectEvent((now: readonly Layer[]) => {
    if (view && shown) paintSheet(canvas.current!, shown, view, now)
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: seen from elsewhere, they are painted anew.
  useLayoutEffect(() => {
    paint(layers)
    let isCurrent = true
    void loadLettersOf(layers).then(isNew => isNew && isCurrent && paint(layers))
    return () => {
      isCurrent = false
    }
  }, [layers, view])
  return { canvas, view, paint }
}

/** In the pixels of this screen. */
function paintSheet(canvas: HTMLCanvasElement, shown: Size, view: Affine, layers: readonly Layer[]) {
  const width = Math.round(shown.width * devicePixelRatio)
  const height = Math.round(shown.height * devicePixelRatio)
  if (canvas.width !== width || canvas.height !== height) {
    canvas.width = width
    canvas.height = height
  }
  const pen = canvas.getContext('2d')!
  pen.clearRect(0, 0, width, height)
  paintLayers(pen, layers, inTurn(view, scale(width / shown.width, height / shown.height)))
}
