import { Crop, SlidersHorizontal, SwatchBook } from 'lucide-react'
import { useLayoutEffect, useRef, useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { UnsavedChangesGuard } from '@/app/widgets/dialogs/unsaved_changes_guard'
import { ErrorRetry } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { sameMembers } from '@/platform/container/same_members'
import { useGuard, usePage } from '@/platform/navigation/use_page'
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
import { coloursOf } from '../domain/edit/look'
import type { MediaEditResult, OpeningMedia } from '../domain/edit/media_edit'
import { Coloured } from './coloured'
import { CropTool, type Format, formOf } from './crop_tool'
import { EditorBar } from './editor_bar'
import { EditorToolbar } from './editor_toolbar'
import { FilterTool } from './filter_tool'
import { FramedPicture } from './framed_picture'
import { type MediaEditorController, mediaEditorControllerProvider } from './media_editor_controller'
import styles from './media_editor_screen.module.css'
import { MediaExportProgress } from './media_export_progress'
import { TuneTool } from './tune_tool'

const editorTexts = texts({
  en: { title: 'Editor', opening: 'Opening media…', crop: 'Crop/ Rotate', tune: 'Tune', filter: 'Filter' },
  ru: { title: 'Редактор', opening: 'Открываем файл…', crop: 'Кадр', tune: 'Настройки', filter: 'Фильтры' },
})

const tools = [
  { name: 'crop', icon: Crop },
  { name: 'tune', icon: SlidersHorizontal },
  { name: 'filter', icon: SwatchBook },
] as const

interface MediaEditorScreenProps {
  media: OpeningMedia
  close: (result?: MediaEditResult) => void
}

export default function MediaEditorScreen({ media, close }: MediaEditorScreenProps) {
  const t = useTexts(editorTexts)
  const { photo, error } = useWatch(mediaEditorControllerProvider(media))
  const editor = useOperations(mediaEditorControllerProvider(media))
  if (photo) return <Editor media={media} editor={editor} close={close} />
  return (
    <>
      <TopBar title={t.title} />
      {error === undefined ? (
        <div className={styles.opening}>
          <Spinner size={32} stroke={3} />
          {t.opening}
        </div>
      ) : (
        <ErrorRetry error={error} />
      )}
    </>
  )
}

interface EditorProps extends MediaEditorScreenProps {
  editor: MediaEditorController
}

function Editor({ media, editor, close }: EditorProps) {
  const t = useTexts(editorTexts)
  const { nav } = usePage()
  const { tool, photo } = useWatch(mediaEditorControllerProvider(media))
  const { look } = editor
  const framing = useFraming(editor, photo!.size)
  const leaveTool = () => {
    editor.closeTool({ keeps: false })
    return false
  }
  useGuard(tool && leaveTool)

  const finish = async () => {
    const exporting = editor.export()
    await nav.open('popup', () => <MediaExportProgress exporting={exporting} />)
    editor.cancelExport()
    const result = await exporting
    if (result) close(result)
  }

  return (
    <>
      <UnsavedChangesGuard isDirty={!tool && editor.hasChanges} />
      <EditorBar
        isOfTool={tool !== undefined}
        undo={editor.undo}
        redo={editor.redo}
        done={tool ? () => editor.closeTool({ keeps: true }) : finish}
      />
      <FramedPicture
        size={photo!.size}
        frame={look.frame}
        tool={tool}
        reframe={tool === 'crop' ? framing.reframe : undefined}
        hasHandles={framing.tool.format === 'free'}
        picture={
          <Coloured colours={coloursOf(look)}>
            <Photo photo={photo!.preview} />
          </Coloured>
        }
      />
      <footer className={styles.panel}>
        {tool === undefined && (
          <EditorToolbar
            items={tools.map(({ name, icon }) => ({
              icon,
              label: t[name],
              press: () => editor.openTool(name),
            }))}
          />
        )}
        {tool === 'crop' && <CropTool {...framing.tool} />}
        {tool === 'tune' && (
          <TuneTool tuning={look.tuning} tune={(tuning, slider) => editor.change({ tuning }, slider)} />
        )}
        {tool === 'filter' && (
          <FilterTool
            sample={editor.sample}
            look={look}
            choose={filter => editor.change({ filter }, 'filter')}
          />
        )}
      </footer>
    </>
  )
}

/** What the crop tool does to the frame. */
function useFraming(editor: MediaEditorController, size: Size) {
  const [format, setFormat] = useState<Format>('free')
  const { frame } = editor.look
  /** With another piece of it, in the form that was chosen. */
  const set = (next: Frame, piece = seenPiece(next), chosen = format) => {
    const turned = turnedSize(next, size)
    const form = formOf(chosen, turned.width / turned.height)
    editor.change({ frame: withSeenPiece(next, form ? reshape(piece, form, turned) : piece) }, 'frame')
  }
  return {
    reframe: (piece: PhotoCrop) => set(frame, piece),
    tool: {
      format,
      setFormat: (chosen: Format) => {
        setFormat(chosen)
        set(frame, undefined, chosen)
      },
      turn: () => set(turnLeft(frame)),
      flip: () => set(mirror(frame)),
      reset: sameMembers(frame, wholeFrame)
        ? null
        : () => {
            setFormat('free')
            set(wholeFrame, undefined, 'free')
          },
    },
  }
}

function Photo({ photo }: { photo: ImageBitmap }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  useLayoutEffect(() => {
    // Handed over, not drawn: a copy of a large photo holds up the page. Afterwards nothing is left of it here.
    if (photo.width > 0) canvas.current!.getContext('bitmaprenderer')!.transferFromImageBitmap(photo)
  }, [photo])
  return <canvas ref={canvas} />
}
