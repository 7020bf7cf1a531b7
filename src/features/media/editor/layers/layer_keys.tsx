/*
 * Puts a button over each layer, so that what is otherwise just pixels on a canvas can be focused,
 * read out, moved and deleted. Focus selects a layer, keys go to `press`, which builds a new list
 * of layers for `change`, and a click opens the words of a text. No layer is kept or altered here:
 * the next render shows what the caller has made of the change.
 */
import { type KeyboardEvent, useRef } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { type Affine, move } from '../../domain/edit/affine'
import { carried, type Layer, withLayer } from '../../domain/edit/layers'
import { boxOf } from './layer_box'
import styles from './layer_keys.module.css'

const layerTexts = texts({
  en: {
    all: 'Texts and drawings',
    free: 'Drawing',
    arrow: 'Arrow',
    rectangle: 'Rectangle',
    circle: 'Circle',
  },
  ru: {
    all: 'Тексты и рисунки',
    free: 'Рисунок',
    arrow: 'Стрелка',
    rectangle: 'Прямоугольник',
    circle: 'Круг',
  },
})

/** In pixels of the page. */
const step = 5
/**
 * Steps on the page, not in the picture: `carried` gets the view along with them, as it does for
 * gestures. Y grows downwards, so ArrowUp is move(0, -5).
 */
const ways: Readonly<Record<string, Affine>> = {
  ArrowLeft: move(-step, 0),
  ArrowRight: move(step, 0),
  ArrowUp: move(0, -step),
  ArrowDown: move(0, step),
}

interface LayerKeysProps {
  layers: readonly Layer[]
  view: Affine
  select: (id: number) => void
  /** Changes about the same thing are one step. */
  change: (layers: readonly Layer[], about?: string) => void
  edit: (id: number) => void
}

/** What lies on the picture, for keyboards and screen readers. Fingers reach through it. */
export function LayerKeys({ layers, view, select, change, edit }: LayerKeysProps) {
  const t = useTexts(layerTexts)
  const group = useRef<HTMLFieldSetElement>(null)

  const press = (event: KeyboardEvent, layer: Layer) => {
    const way = ways[event.key]
    // The id in `about` joins repeated arrow presses on one layer into one step, while two layers
    // stay apart. A deletion names nothing.
    if (way) change(withLayer(layers, carried(layer, view, way)), `place of ${layer.id}`)
    else if (event.key === 'Delete' || event.key === 'Backspace') {
      // The button of the deleted layer disappears, and the focus would be lost with it.
      group.current!.focus()
      change(layers.filter(each => each !== layer))
    } else return
    // Reached just for keys that did something, so arrows don't scroll as well. Others, such as
    // Tab and Enter, have returned before and keep their usual effect.
    event.preventDefault()
  }

  return (
    <fieldset ref={group} className={styles.layers} aria-label={t.all} tabIndex={-1}>
      {layers.map(layer => (
        <button
          key={layer.id}
          type="button"
          aria-label={layer.kind === 'text' ? layer.words : t[layer.shape]}
          aria-keyshortcuts="ArrowLeft ArrowRight ArrowUp ArrowDown Delete"
          style={boxOf(layer, view)}
          onFocus={() => select(layer.id)}
          onKeyDown={event => press(event, layer)}
          onClick={layer.kind === 'text' ? () => edit(layer.id) : undefined}
        />
      ))}
    </fieldset>
  )
}
