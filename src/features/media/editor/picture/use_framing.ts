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
} from '../../domain/edit/frame'
import type { MediaEditorController } from '../media_editor_controller'
import { type Format, formOf } from './crop_tool'

/** What the crop tool does to the frame. */
export function useFraming(editor: MediaEditorController, size: Size) {
  const { frame } = editor.look
  /** Of the frame that it has made: what is taken back takes its format along. */
  const [chosen, setChosen] = useState<{ format: Format; frame: Frame }>()
  const format = chosen?.frame === frame ? chosen.format : 'free'
  /** With another piece of it, in the form that was chosen. */
  const set = (next: Frame, piece = seenPiece(next), wanted = format) => {
    const turned = turnedSize(next, size)
    const form = formOf(wanted, turned.width / turned.height)
    editor.change({ frame: withSeenPiece(next, form ? reshape(piece, form, turned) : piece) }, 'frame')
    setChosen({ format: wanted, frame: editor.look.frame })
  }
  return {
    reframe: (piece: PhotoCrop) => set(frame, piece),
    tool: {
      format,
      setFormat: (wanted: Format) => set(frame, undefined, wanted),
      turn: () => set(turnLeft(frame)),
      flip: () => set(mirror(frame)),
      reset: sameMembers(frame, wholeFrame) ? null : () => set(wholeFrame, undefined, 'free'),
    },
  }
}
