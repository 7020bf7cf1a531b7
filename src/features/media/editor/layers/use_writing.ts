import { useState } from 'react'
import type { Size } from '@/platform/photos/photo_edit'
import { growthOf } from '../../domain/edit/affine'
import { turnedSize } from '../../domain/edit/frame'
import { nextId, placeFor, placeIn, type TextLayer, viewOf, withLayer } from '../../domain/edit/layers'
import type { MediaEditorController } from '../media_editor_controller'
import { layerAt, sizeOf } from './layer_painter'
import type { Lettering } from './text_tool'

/** About what a phone has for a picture, in pixels: a new text becomes as large on it as it was typed. */
const room: Size = { width: 360, height: 480 }

const first: TextLayer = {
  ...{ id: 0, kind: 'text', x: 0, y: 0, scale: 1, turn: 0 },
  ...{ words: '', colour: '#ffffff', ground: 'full', align: 'center', size: 32 },
}

/** What the text tool does to one of the texts. */
export function useWriting(editor: MediaEditorController, size: Size) {
  const { layers, frame } = editor.look
  /** The text that was written last: the next one begins with the same size and colours. */
  const [last, setLast] = useState(first)
  const find = (id?: number) =>
    layers.find((each): each is TextLayer => each.kind === 'text' && each.id === id)
  const text = find(last.id) ?? { ...last, words: '' }

  const seen = turnedSize(frame, { width: frame.width * size.width, height: frame.height * size.height })
  const fit = Math.min(room.width / seen.width, room.height / seen.height)
  const [width, height] = [seen.width * fit, seen.height * fit]
  const view = viewOf(frame, size, { width, height })

  /** Where a new text goes: the middle of the frame, or above or below what lies there. */
  const place = () => {
    const points = [0.5, 0.65, 0.8, 0.35, 0.2].map(part => ({ x: width / 2, y: part * height }))
    return placeFor(view, points.find(point => !layerAt(layers, view, point)) ?? points[0]!)
  }
  /** No larger than the frame. */
  const fitted = (layer: TextLayer): TextLayer => {
    const box = sizeOf(layer)
    const growth = growthOf(placeIn(view, layer))
    const excess = Math.max(1, (box.width * growth) / width, (box.height * growth) / height)
    return { ...layer, scale: layer.scale / excess }
  }
  return {
    text,
    /** Opens a text; without an id, a new one. */
    open: (id?: number) => {
      setLast(find(id) ?? { ...last, ...place(), id: nextId(layers) })
      editor.openTool('text')
    },
    write: (change: Partial<Lettering>) => {
      const now = { ...text, ...change, scale: last.scale }
      setLast(now)
      const others = layers.filter(({ id }) => id !== now.id)
      editor.change({ layers: now.words.trim() ? withLayer(layers, fitted(now)) : others }, 'text')
    },
  }
}
