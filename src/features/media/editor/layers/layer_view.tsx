import { type MouseEvent, useEffect, useEffectEvent, useState } from 'react'
import type { Size } from '@/platform/photos/photo_edit'
import { isRestOfDoubleTap } from '@/platform/touch/double_tap'
import type { Affine } from '../../domain/edit/affine'
import type { Frame } from '../../domain/edit/frame'
import type { Layer } from '../../domain/edit/layers'
import { type Brush, followBrush } from './brush'
import { LayerHandles } from './layer_handles'
import { followHandle, followLayers } from './layer_hands'
import { LayerKeys } from './layer_keys'
import { layerAt } from './layer_painter'
import { usePaper } from './layer_picture'
import styles from './layer_view.module.css'
import type { Paper } from './paper'

interface LayerViewProps {
  layers: readonly Layer[]
  frame: Frame
  /** The size of the whole picture, also where a frame shows a part of it. */
  size: Size
  /** What a finger draws with; without it, fingers move what lies there. */
  brush: Brush | undefined
  /** Changes about the same thing are one step. */
  change: (layers: readonly Layer[], about?: string) => void
  /** Opens the words of a text again. */
  edit: (id: number) => void
}

/** What gestures work on, as it is when they begin. */
export interface Board {
  /** From the picture to the canvas, in pixels of the page. */
  readonly view: Affine
  readonly paper: Paper
  readonly layers: readonly Layer[]
  readonly selected: Layer | undefined
  readonly select: (id: number | undefined) => void
  /** What the gesture has made of the layers. */
  readonly finish: (layers: readonly Layer[]) => void
}

/** The texts and drawings over a framed picture. React draws nothing while fingers are on them. */
export function LayerView({ layers, frame, size, brush, change, edit }: LayerViewProps) {
  const { canvas, paper, view, redraw } = usePaper({ layers, frame, size })
  const [selectedId, select] = useState<number>()
  const selected = brush ? undefined : layers.find(({ id }) => id === selectedId)
  const finish = (changed: readonly Layer[]) => {
    change(changed)
    // Also when nothing came of what the finger has left on the canvas.
    redraw()
  }
  const board = useEffectEvent(
    (): Board | undefined =>
      view && paper.current && { view, paper: paper.current, layers, selected, select, finish },
  )

  useEffect(() => {
    const element = canvas.current!
    return brush ? followBrush(element, brush, board) : followLayers(element, board)
  }, [canvas, brush])

  const press = ({ clientX, clientY, currentTarget }: MouseEvent) => {
    if (brush || !view) return
    const { left, top } = currentTarget.getBoundingClientRect()
    const found = layerAt(layers, view, { x: clientX - left, y: clientY - top })
    if (found?.kind === 'text' && found === selected) edit(found.id)
    else select(found?.id)
  }

  return (
    <>
      {!brush && view && (
        <LayerKeys layers={layers} view={view} select={select} change={change} edit={edit} />
      )}
      <canvas ref={canvas} className={styles.layers} onClick={press} />
      {selected && view && (
        <LayerHandles
          layer={selected}
          view={view}
          follow={handle => followHandle(handle, canvas.current!, board)}
          // The first tap of a double tap may have put this button under the finger.
          remove={() => isRestOfDoubleTap() || change(layers.filter(layer => layer !== selected))}
          edit={selected.kind === 'text' ? () => edit(selected.id) : undefined}
        />
      )}
    </>
  )
}
