/*
 * Lays a box with buttons over the selected layer. The box is worked out anew from the layer and
 * the view at each render, so it keeps to the layer as that changes. Removing and editing are
 * plain clicks, while the turn button is handed to the caller, who attaches the gesture to it.
 */
import { MoveDiagonal2, Pencil, X } from 'lucide-react'
import { type CSSProperties, useEffect, useEffectEvent, useRef } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { type Affine, growthOf, turnOf } from '../domain/edit/affine'
import { type Layer, placeIn } from '../domain/edit/layers'
import styles from './layer_handles.module.css'
import { sizeOf } from './layer_painter'

const handleTexts = texts({
  en: { remove: 'Remove', edit: 'Edit', turn: 'Rotate and Scale' },
  ru: { remove: 'Удалить', edit: 'Изменить', turn: 'Повернуть и изменить размер' },
})

interface LayerHandlesProps {
  layer: Layer
  view: Affine
  /** Lets the handle turn and scale the layer; returns what ends that. */
  follow: (handle: HTMLElement) => () => void
  remove: () => void
  /**
   * When undefined, the edit button is left out.
   */
  edit: (() => void) | undefined
}

/** Around what is selected: the ways to change it, and to be rid of it. */
export function LayerHandles({ layer, view, follow, remove, edit }: LayerHandlesProps) {
  const t = useTexts(handleTexts)
  const turner = useRef<HTMLButtonElement>(null)
  const begin = useEffectEvent(() => follow(turner.current!))
  // Runs once after mounting and returns what follow gave back, so unmounting ends the gesture. A
  // different follow function passed later is not picked up.
  useEffect(() => begin(), [])

  const place = placeIn(view, layer)
  const { width, height } = sizeOf(layer)
  // Growth goes into width and height, not into a scale, so the icons keep their size: a layer 100
  // wide at growth 2 gets a box of 200 pixels. The transform applies from right to left, so the
  // shift by half the box comes before the turn and the move.
  const style: CSSProperties = {
    width: width * growthOf(place),
    height: height * growthOf(place),
    transform: `translate(${place[4]}px, ${place[5]}px) rotate(${turnOf(place)}deg) translate(-50%, -50%)`,
  }
  return (
    <div className={styles.handles} style={style}>
      <button
        type="button"
        data-at="remove"
        data-touch-target
        aria-label={t.remove}
        title={t.remove}
        onClick={remove}
      >
        <X size={16} aria-hidden="true" />
      </button>
      {edit && (
        <button
          type="button"
          data-at="edit"
          data-touch-target
          aria-label={t.edit}
          title={t.edit}
          onClick={edit}
        >
          <Pencil size={14} aria-hidden="true" />
        </button>
      )}
      <button ref={turner} type="button" data-at="turn" data-touch-target aria-label={t.turn} title={t.turn}>
        <MoveDiagonal2 size={16} aria-hidden="true" />
      </button>
    </div>
  )
}
