/*
 * Turns the crop tool's actions into changes of the editor's frame. They all go through one
 * function, which fits the visible piece to the chosen format and passes the result to the editor.
 * The frame itself lives in the editor; only the format is kept here.
 */
import { useState } from 'react'
import { sameMembers } from '@/platform/container/same_members'
import type { PhotoCrop, Size } from '@/platform/photos/photo_edit'
import {
  type Frame,
  mirror,
  reshape,
  seenPiece,
  turnedSize,
  turnLeft,
  wholeFrame,
  withSeenPiece,
} from '../domain/edit/frame'
import { type Format, formOf } from './crop_tool'
import type { MediaEditorController } from './media_editor_controller'

/** What the crop tool does to the frame. */
export function useFraming(editor: MediaEditorController, size: Size) {
  const [format, setFormat] = useState<Format>('free')
  const { frame } = editor.look
  /** With another piece of it, in the form that was chosen. */
  const set = (next: Frame, piece = seenPiece(next), chosen = format) => {
    const turned = turnedSize(next, size)
    const form = formOf(chosen, turned.width / turned.height)
    editor.change({ frame: withSeenPiece(next, form ? reshape(piece, form, turned) : piece) }, 'frame')
  }
  const choose = (chosen: Format, next = frame) => {
    setFormat(chosen)
    // `chosen` is handed on because `format` keeps its old value until the next render;
    // `undefined` makes `piece` fall back to what `next` shows.
    set(next, undefined, chosen)
  }
  return {
    reframe: (piece: PhotoCrop) => set(frame, piece),
    tool: {
      format,
      setFormat: (chosen: Format) => choose(chosen),
      turn: () => set(turnLeft(frame)),
      flip: () => set(mirror(frame)),
      reset: sameMembers(frame, wholeFrame) ? null : () => choose('free', wholeFrame),
    },
  }
}
