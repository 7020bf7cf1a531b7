/*
 * Draws the footer under the words on a picture: a status line, and buttons that add, list, edit,
 * reorder, center and remove layers. Layers, rights and limits are watched, so the buttons follow
 * changes that come in. The selection belongs to the caller and changes only through `select`,
 * with the id that a sheet gives back or with nothing after `letGo`. Changes go through
 * `canvasChangesProvider`, and the buttons are disabled while it is saving.
 */
import { ChevronDown, ChevronUp, Layers, Pencil, RotateCcw, Trash2, Type } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { SavingBar } from '@/app/widgets/states/states'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { swallowRestOfDoubleTap } from '@/platform/touch/double_tap'
import { liveLimitsProvider } from '../../domain/live_limits'
import type { CanvasLayer } from '../domain/canvas_words'
import { canvasChangesProvider, canvasRightsProvider } from './canvas_changes'
import styles from './canvas_editor.module.css'
import { canvasTexts } from './canvas_texts'
import { LayersSheet } from './layers_sheet'
import { liveCanvasProvider } from './live_canvas'
import { TextLayerSheet } from './text_layer_sheet'

const toolTexts = texts({
  en: {
    saving: 'Saving the layer… You can return to the stream.',
    fingers: 'Drag with one finger. Pinch to resize and rotate.',
    full: 'Remove a layer before adding another',
    raise: 'Raise layer',
    lower: 'Lower layer',
    center: 'Move to center',
    edit: 'Edit text',
    remove: 'Delete',
  },
  ru: {
    saving: 'Сохраняем наложение… Можно вернуться к эфиру.',
    fingers: 'Двигайте одним пальцем. Двумя\u00a0— размер и поворот.',
    full: 'Сначала удалите одно из наложений',
    raise: 'Слой выше',
    lower: 'Слой ниже',
    center: 'Вернуть в центр',
    edit: 'Изменить текст',
    remove: 'Удалить',
  },
})

interface LayerToolsProps {
  streamId: string
  selectedId: string | undefined
  select: (id: string | undefined) => void
}

/** What can be done with words on a picture, and why something can't. */
export function LayerTools({ streamId, selectedId, select }: LayerToolsProps) {
  const l10n = useLocalizations()
  const t = { ...l10n.of(canvasTexts), ...l10n.of(toolTexts) }
  const { showAppSheet } = useDialogs()
  const { value: canvas } = useWatch(liveCanvasProvider(streamId))
  const { mayWrite, isMuted, keepsOrder, isOwn } = useWatch(canvasRightsProvider(streamId))
  const isSaving = useWatch(canvasChangesProvider(streamId))
  const { remove } = useOperations(canvasChangesProvider(streamId))
  const { maxElements, perUser } = useWatch(liveLimitsProvider).canvas

  const layers = canvas?.elements ?? []
  const own = layers.filter(isOwn)
  // Looked up again on each render, so the tools of a layer vanish when it is removed elsewhere,
  // even if `selectedId` still names it.
  const selected = layers.find(({ id }) => id === selectedId)
  // Both limits must leave a place. With `maxElements` 10 and `perUser` 3, a member with three own
  // layers has no room though the picture holds only five.
  const hasRoom = layers.length < maxElements && own.length < perUser

  // The first reason that applies wins: a muted member reads that they are muted, not the general
  // notice about missing rights.
  const hint = () => {
    if (isSaving) return t.saving
    if (isMuted) return t.muted
    if (!mayWrite) return t.notAllowed
    return hasRoom ? t.fingers : t.full
  }
  const letGo = () => {
    // Other tools lie under the finger now.
    swallowRestOfDoubleTap()
    select(undefined)
  }
  // The selection goes only after the removal succeeded; when it fails, the layer stays selected
  // and can be tried again.
  const erase = async (layer: CanvasLayer) => {
    await remove(layer)
    letGo()
  }
  const write = (layer?: CanvasLayer) =>
    showAppSheet<string>(close => <TextLayerSheet streamId={streamId} layer={layer} close={close} />)
  const choose = () =>
    showAppSheet<string>(close => <LayersSheet streamId={streamId} selectedId={selectedId} choose={close} />)
  // A sheet that gives no id leaves the selection as it was.
  const selectFrom = async (sheet: Promise<string | undefined>) => {
    const id = await sheet
    if (id) select(id)
  }
  return (
    <footer className={styles.panel}>
      {isSaving && <SavingBar label={t.saving} />}
      <p role="status">{hint()}</p>
      <div className={styles.tools}>
        <IconButton
          icon={Type}
          label={t.add}
          disabled={isSaving || !mayWrite || !canvas || !hasRoom}
          onClick={() => selectFrom(write())}
        />
        {(keepsOrder ? layers : own).length > 0 && (
          <IconButton
            icon={Layers}
            label={t.layers}
            disabled={isSaving}
            onClick={() => selectFrom(choose())}
          />
        )}
        {selected && isOwn(selected) && (
          <OwnLayerTools
            streamId={streamId}
            layer={selected}
            isFree={mayWrite && !isSaving}
            edit={() => selectFrom(write(selected))}
            letGo={letGo}
          />
        )}
        {selected && (isOwn(selected) || keepsOrder) && (
          <IconButton icon={Trash2} label={t.remove} disabled={isSaving} onClick={() => erase(selected)} />
        )}
      </div>
    </footer>
  )
}

interface OwnLayerToolsProps {
  streamId: string
  layer: CanvasLayer
  /**
   * False while a change is being saved or the member may not write.
   */
  isFree: boolean
  edit: () => unknown
  letGo: () => void
}

function OwnLayerTools({ streamId, layer, isFree, edit, letGo }: OwnLayerToolsProps) {
  const t = useLocalizations().of(toolTexts)
  // `LayerTools` draws this only for a layer it found in the same canvas, so the value is there.
  const { elements, revision } = useWatch(liveCanvasProvider(streamId)).value!
  const { save, move } = useOperations(canvasChangesProvider(streamId))
  // The place in the stack, 0 being the lowest. Of three layers, the one at 2 cannot be raised and
  // the one at 0 cannot be lowered. `move` gets the revision of the whole canvas, since the order
  // belongs to it, while `save` gets that of the layer.
  const index = elements.indexOf(layer)
  const center = async () => {
    // The place where new words start, too. Text, colors and size stay; only position and rotation
    // are reset.
    await save(layer.id, layer.revision, { ...layer.content, x: 0.5, y: 0.35, rotation: 0 })
    letGo()
  }
  return (
    <>
      <IconButton
        icon={ChevronUp}
        label={t.raise}
        disabled={!isFree || index === elements.length - 1}
        onClick={() => move(layer.id, revision, index + 1)}
      />
      <IconButton
        icon={ChevronDown}
        label={t.lower}
        disabled={!isFree || index === 0}
        onClick={() => move(layer.id, revision, index - 1)}
      />
      <IconButton icon={RotateCcw} label={t.center} disabled={!isFree} onClick={center} />
      <IconButton icon={Pencil} label={t.edit} disabled={!isFree} onClick={edit} />
    </>
  )
}
