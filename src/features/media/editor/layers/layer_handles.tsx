/*
 * Shows a box of buttons around a selected layer, placed by `boxOf` from the layer and the view.
 * Removing and editing are plain clicks that go straight to the caller, while turning and scaling
 * is a gesture that `follow` attaches to the third button after the first render.
 */
import { MoveDiagonal2, Pencil, X } from 'lucide-react'
import { useEffect, useEffectEvent, useRef } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Affine } from '../../domain/edit/affine'
import type { Layer } from '../../domain/edit/layers'
import { boxOf } from './layer_box'
import styles from './layer_handles.module.css'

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
   * Undefined leaves the button out, as `LayerView` does for drawings, which have no words.
   */
  edit: (() => void) | undefined
}

/** Around what is selected: the ways to change it, and to be rid of it. */
export function LayerHandles({ layer, view, follow, remove, edit }: LayerHandlesProps) {
  const t = useTexts(handleTexts)
  const turner = useRef<HTMLButtonElement>(null)
  // Calls the `follow` of the latest render without making it a dependency: an inline function
  // would otherwise end and restart the gesture whenever it changed.
  const begin = useEffectEvent(() => follow(turner.current!))
  // The arrow must return what `begin` returns, since React calls that on unmount to end the
  // gesture.
  useEffect(() => begin(), [])

  return (
    <div className={styles.handles} style={boxOf(layer, view)}>
      <button type="button" data-at="remove" aria-label={t.remove} title={t.remove} onClick={remove}>
        <X size={16} aria-hidden="true" />
      </button>
      {edit && (
        <button type="button" data-at="edit" aria-label={t.edit} title={t.edit} onClick={edit}>
          <Pencil size={14} aria-hidden="true" />
        </button>
      )}
      <button ref={turner} type="button" data-at="turn" aria-label={t.turn} title={t.turn}>
        <MoveDiagonal2 size={16} aria-hidden="true" />
      </button>
    </div>
  )
}
