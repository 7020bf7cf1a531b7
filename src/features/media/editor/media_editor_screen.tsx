import { Brush as BrushIcon, Crop, SlidersHorizontal, SwatchBook, Type } from 'lucide-react'
import { type ComponentProps, type ReactNode, useCallback, useEffect, useRef, useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { UnsavedChangesGuard, useKeep } from '@/app/widgets/dialogs/unsaved_changes_guard'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ErrorRetry, Preparing } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { ApiException } from '@/core/network/api_exception'
import { useOperations, useWatch } from '@/platform/container/react'
import { isFocusLost } from '@/platform/navigation/focus'
import { useGuard, usePage } from '@/platform/navigation/use_page'
import { useUnfinished } from '@/platform/page/use_unfinished'
import { type Size, wholePhoto as whole } from '@/platform/photos/photo_edit'
import type { FilmCut } from '../domain/edit/film_cut'
import { coloursOf } from '../domain/edit/look'
import { isFilm, type MediaEditResult, type OpenedFilm, type OpeningMedia } from '../domain/edit/media_edit'
import { EditorBar } from './editor_bar'
import { EditorToolbar } from './editor_toolbar'
import { filmEditorProvider } from './film/film_editor'
import { FilmPicture } from './film/film_picture'
import { filmStillsProvider } from './film/film_stills'
import { FilmTimeline } from './film/film_timeline'
import type { Brush } from './layers/brush'
import { LayerPicture } from './layers/layer_picture'
import { LayerView } from './layers/layer_view'
import { PaintTool } from './layers/paint_tool'
import { TextOnPicture, TextTool } from './layers/text_tool'
import { useWriting } from './layers/use_writing'
import { type MediaEditorController, mediaEditorControllerProvider } from './media_editor_controller'
import styles from './media_editor_screen.module.css'
import { MediaExportProgress } from './media_export_progress'
import { Coloured } from './picture/coloured'
import { CropTool } from './picture/crop_tool'
import { FilterTool } from './picture/filter_tool'
import { FramedPicture } from './picture/framed_picture'
import { PhotoPicture } from './picture/photo_picture'
import { TuneTool } from './picture/tune_tool'
import { useFraming } from './picture/use_framing'

const editorTexts = texts({
  en: {
    title: 'Editor',
    opening: 'Opening media…',
    tooLong: 'Trim your video',
    firstSeconds: (seconds: number) =>
      `The limit is ${seconds} sec. The first ${seconds} sec are selected. Drag the timeline edges to choose another segment.`,
    understood: 'Done',
    crop: 'Crop/ Rotate',
    tune: 'Tune',
    filter: 'Filter',
    text: 'Text',
    paint: 'Paint',
  },
  ru: {
    title: 'Редактор',
    opening: 'Открываем файл…',
    tooLong: 'Видео нужно обрезать',
    firstSeconds: seconds =>
      `Максимальная длина\u00a0— ${seconds} сек. Сначала выбраны первые ${seconds} сек. Передвиньте края ленты, чтобы выбрать другой фрагмент.`,
    understood: 'Готово',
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
  const { opened, error } = useWatch(mediaEditorControllerProvider(media))
  const editor = useOperations(mediaEditorControllerProvider(media))
  const shared = { media, editor, close }
  // Nobody can go on here, and the form would wait for that.
  useKeep(error === undefined ? undefined : async () => close())
  if (opened && isFilm(opened)) return <OfFilm film={opened} {...shared} />
  if (opened)
    return (
      <Editor
        size={opened.size}
        picture={
          <Coloured colours={coloursOf(editor.look)}>
            <PhotoPicture photo={opened} frame={editor.look.frame} />
          </Coloured>
        }
        {...shared}
      />
    )
  if (error !== undefined)
    return <NotOpened error={error} {...(error instanceof ApiException && { onRetry: editor.open })} />
  return (
    <>
      <TopBar title={t.title} />
      <Preparing>
        <Spinner size={32} stroke={3} />
        {t.opening}
      </Preparing>
    </>
  )
}

function NotOpened(failure: ComponentProps<typeof ErrorRetry>) {
  const t = useTexts(editorTexts)
  return (
    <>
      <TopBar title={t.title} />
      <ErrorRetry {...failure} />
    </>
  )
}

interface SharedProps extends MediaEditorScreenProps {
  editor: MediaEditorController
}

/** What only a video has beside the tools. */
interface FilmParts {
  readonly cut: FilmCut
  readonly hasChanges: boolean
  readonly canChangePictures: boolean
  readonly pause: () => void
  readonly still: () => Promise<Blob>
  readonly timeline: ReactNode
}

function OfFilm({ film, ...shared }: SharedProps & { film: OpenedFilm }) {
  const t = useTexts(editorTexts)
  const { showMessageDialog } = useDialogs()
  const editor = useOperations(filmEditorProvider(film))
  const cut = useWatch(filmEditorProvider(film), state => state.cut)
  const error = useWatch(filmEditorProvider(film), state => state.error)
  const stills = useOperations(filmStillsProvider(film))
  const still = useCallback(() => stills.near(cut.start), [stills, cut.start])
  const { duration, mostDuration, canChangePictures, size } = film
  const isTooLong = duration > mostDuration && !shared.media.initial
  useEffect(() => {
    const seconds = Math.floor(mostDuration / 1e6)
    if (isTooLong) void showMessageDialog(t.tooLong, t.firstSeconds(seconds), t.understood)
  }, [isTooLong, mostDuration, showMessageDialog, t])
  if (error !== undefined) return <NotOpened error={error} />
  const parts = {
    cut,
    hasChanges: editor.hasChanges,
    canChangePictures,
    pause: editor.pause,
    still,
    timeline: <FilmTimeline film={film} />,
  }
  const picture = <FilmPicture editor={editor} colours={coloursOf(shared.editor.look)} />
  return <Editor size={size} picture={picture} film={parts} {...shared} />
}

interface EditorProps extends SharedProps {
  size: Size
  picture: ReactNode
  film?: FilmParts
}

function Editor({ media, editor, close, size, picture, film }: EditorProps) {
  const t = useTexts(editorTexts)
  const { nav } = usePage()
  const { tool } = useWatch(mediaEditorControllerProvider(media))
  const { look } = editor
  const still = film?.still
  const sample = useCallback(() => editor.sample(still), [editor, still])
  const framing = useFraming(editor, size)
  const writing = useWriting(editor, size)
  const [brush, setBrush] = useState<Brush>({ shape: 'free', colour: '#ffffff', width: 10, isFilled: false })
  const layers = tool === 'text' ? look.layers.filter(({ id }) => id !== writing.text.id) : look.layers
  const leaveTool = () => {
    // Back keeps texts and drawings, which were work, and takes back what was only tried.
    editor.closeTool({ keeps: tool === 'text' || tool === 'paint' })
    return false
  }
  useGuard(tool && leaveTool)
  const hasChanges = editor.hasChanges || (film?.hasChanges ?? false)
  useUnfinished(hasChanges)
  const panel = useRef<HTMLElement>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the button that opened a tool goes, and the focus with it.
  useEffect(() => {
    if (isFocusLost()) panel.current!.focus({ preventScroll: true })
  }, [tool])

  /** Gives undefined when the member has changed their mind. */
  const finish = async () => {
    film?.pause()
    const exporting = editor.export(film?.cut)
    await nav.open('popup', () => <ExportProgress media={media} exporting={exporting} />)
    editor.cancelExport()
    return exporting
  }
  const done = async () => {
    const result = await finish()
    if (result) close(result)
  }
  // The form that has opened the editor takes it as it is now, and keeps it. Nobody has asked for that, and so a "Cancel"
  // only puts its message away.
  const giveBack = async () => (await finish()) ?? (await editor.export(film?.cut))
  useKeep(() => giveBack().then(close, () => close()))

  return (
    <>
      <UnsavedChangesGuard isDirty={!tool && hasChanges} />
      <EditorBar
        isOfTool={tool !== undefined}
        undo={editor.undo}
        redo={editor.redo}
        done={tool ? () => editor.closeTool({ keeps: true }) : done}
      />
      <div className={styles.picture}>
        <FramedPicture
          size={size}
          frame={look.frame}
          tool={tool}
          reframe={tool === 'crop' ? framing.reframe : undefined}
          hasHandles={framing.tool.format === 'free'}
          picture={picture}
          over={
            tool === 'crop' && (
              <LayerPicture layers={layers} frame={{ ...look.frame, ...whole }} size={size} />
            )
          }
        >
          {tool !== 'crop' && (
            <LayerView
              layers={layers}
              frame={look.frame}
              size={size}
              brush={tool === 'paint' ? brush : undefined}
              change={(changed, about) => editor.change({ layers: changed }, about)}
              edit={writing.open}
            />
          )}
        </FramedPicture>
        {tool === 'text' && <TextOnPicture text={writing.text} write={writing.write} />}
      </div>
      <footer ref={panel} className={styles.panel} data-film={film && ''} tabIndex={-1}>
        {tool === undefined && film?.timeline}
        {tool === undefined && film?.canChangePictures !== false && (
          <EditorToolbar
            items={tools.map(({ name, icon }) => ({
              icon,
              label: t[name],
              press() {
                // While a tool is open, the button that would pause the film is out of sight.
                film?.pause()
                if (name === 'text') writing.open()
                else editor.openTool(name)
              },
            }))}
          />
        )}
        {tool === 'crop' && <CropTool {...framing.tool} />}
        {tool === 'tune' && (
          <TuneTool tuning={look.tuning} tune={(tuning, slider) => editor.change({ tuning }, slider)} />
        )}
        {tool === 'filter' && (
          <FilterTool sample={sample} look={look} choose={filter => editor.change({ filter }, 'filter')} />
        )}
        {tool === 'text' && <TextTool text={writing.text} write={writing.write} />}
        {tool === 'paint' && <PaintTool brush={brush} take={setBrush} />}
      </footer>
    </>
  )
}

function ExportProgress({ media, exporting }: { media: OpeningMedia; exporting: Promise<unknown> }) {
  const progress = useWatch(mediaEditorControllerProvider(media), state => state.progress)
  return <MediaExportProgress exporting={exporting} progress={progress} />
}
