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
  /** The chosen format, and the frame that it made: once that frame is undone, the format doesn't count either. */
  const [chosen, setChosen] = useState<{ format: Format; frame: Frame }>()
  const format = chosen?.frame === frame ? chosen.format : 'free'
  /** Frames another piece of the picture, in the chosen format. */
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
