import { Brush as BrushIcon, Crop, SlidersHorizontal, SwatchBook, Type } from 'lucide-react'
import { useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { UnsavedChangesGuard } from '@/app/widgets/dialogs/unsaved_changes_guard'
import { ErrorRetry } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { useGuard, usePage } from '@/platform/navigation/use_page'
import { wholePhoto as whole } from '@/platform/photos/photo_edit'
import { coloursOf } from '../domain/edit/look'
import type { MediaEditResult, OpeningMedia } from '../domain/edit/media_edit'
import type { Brush } from './brush'
import { Coloured } from './coloured'
import { CropTool } from './crop_tool'
import { EditorBar } from './editor_bar'
import { EditorToolbar } from './editor_toolbar'
import { FilterTool } from './filter_tool'
import { FramedPicture } from './framed_picture'
import { LayerSheet } from './layer_sheet'
import { LayerView } from './layer_view'
import { type MediaEditorController, mediaEditorControllerProvider } from './media_editor_controller'
import styles from './media_editor_screen.module.css'
import { MediaExportProgress } from './media_export_progress'
import { PaintTool } from './paint_tool'
import { PhotoPicture } from './photo_picture'
import { TextField, TextTool } from './text_tool'
import { TuneTool } from './tune_tool'
import { useFraming } from './use_framing'
import { useWriting } from './use_writing'

const editorTexts = texts({
  en: {
    title: 'Editor',
    opening: 'Opening media…',
    crop: 'Crop/ Rotate',
    tune: 'Tune',
    filter: 'Filter',
    text: 'Text',
    paint: 'Paint',
  },
  ru: {
    title: 'Редактор',
    opening: 'Открываем файл…',
    crop: 'Кадр',
    tune: 'Настройки',
    filter: 'Фильтры',
    text: 'Текст',
    paint: 'Рисунок',
  },
})

const tools = [
  { name: 'crop', icon: Crop },
  { name: 'tune', icon: SlidersHorizontal },
  { name: 'filter', icon: SwatchBook },
  { name: 'text', icon: Type },
  { name: 'paint', icon: BrushIcon },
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
  const { size } = photo!
  const framing = useFraming(editor, size)
  const writing = useWriting(editor, size)
  const [brush, setBrush] = useState<Brush>({ shape: 'free', colour: '#ffffff', width: 10, isFilled: false })
  const layers = tool === 'text' ? look.layers.filter(({ id }) => id !== writing.id) : look.layers
  const leaveTool = () => {
    // What was made by hand stays; what was only tried goes.
    editor.closeTool({ keeps: tool === 'text' || tool === 'paint' })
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
      <div className={styles.picture}>
        <FramedPicture
          size={size}
          frame={look.frame}
          tool={tool}
          reframe={tool === 'crop' ? framing.reframe : undefined}
          hasHandles={framing.tool.format === 'free'}
          picture={
            <Coloured colours={coloursOf(look)}>
              <PhotoPicture photo={photo!} frame={look.frame} />
            </Coloured>
          }
          over={
            tool === 'crop' && <LayerSheet layers={layers} frame={{ ...look.frame, ...whole }} size={size} />
          }
        >
          {tool !== 'crop' && (
            <LayerView
              layers={layers}
              frame={look.frame}
              size={size}
              brush={tool === 'paint' ? brush : undefined}
              change={changed => editor.change({ layers: changed })}
              edit={writing.open}
            />
          )}
        </FramedPicture>
        {tool === 'text' && <TextField text={writing.text} write={writing.write} />}
      </div>
      <footer className={styles.panel}>
        {tool === undefined && (
          <EditorToolbar
            items={tools.map(({ name, icon }) => ({
              icon,
              label: t[name],
              press: () => (name === 'text' ? writing.open() : editor.openTool(name)),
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
        {tool === 'text' && <TextTool text={writing.text} write={writing.write} />}
        {tool === 'paint' && <PaintTool brush={brush} take={setBrush} />}
      </footer>
    </>
  )
}
