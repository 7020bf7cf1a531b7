import { useState } from 'react'
import type { Size } from '@/platform/photos/photo_edit'
import { turnedSize } from '../domain/edit/frame'
import { nextId, placeFor, type TextLayer, viewOf, withLayer } from '../domain/edit/layers'
import type { MediaEditorController } from './media_editor_controller'
import type { Lettering } from './text_tool'

/** About what a phone has for a picture, in pixels: a new text becomes as large on it as it was typed. */
const room: Size = { width: 360, height: 480 }

const firstStyle: Lettering = { words: '', colour: '#ffffff', ground: 'full', align: 'center', size: 32 }

/** What the text tool does to one of the texts. */
export function useWriting(editor: MediaEditorController, size: Size) {
  const { layers, frame } = editor.look
  const [id, setId] = useState<number>()
  const [style, setStyle] = useState(firstStyle)
  const layer = layers.find((each): each is TextLayer => each.kind === 'text' && each.id === id)

  const write = (text: Lettering) => {
    setStyle({ ...text, words: '' })
    const others = layers.filter(each => each !== layer)
    if (!text.words.trim()) return editor.change({ layers: others }, 'text')
    const seen = turnedSize(frame, { width: frame.width * size.width, height: frame.height * size.height })
    const fit = Math.min(room.width / seen.width, room.height / seen.height)
    const shown = { width: seen.width * fit, height: seen.height * fit }
    const place = layer ?? placeFor(viewOf(frame, size, shown), { x: shown.width / 2, y: shown.height / 2 })
    editor.change({ layers: withLayer(layers, { id: id!, kind: 'text', ...place, ...text }) }, 'text')
  }
  return {
    id,
    /** A new one without an id. */
    open: (textId = nextId(layers)) => {
      setId(textId)
      editor.openTool('text')
    },
    text: layer ?? style,
    write,
  }
}
