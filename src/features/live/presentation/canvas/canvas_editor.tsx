/*
 * Lets a member place, drag, edit, order and delete text layers over a running stream. The layers
 * come from `liveCanvasProvider`, and changes go out through `canvasChangesProvider` with the
 * revision they were based on. While a finger holds a layer, a local draft covers its stored
 * words; letting go saves the draft and clears it. Selection is kept as an id and looked up again
 * at each render. While a save is under way, the tools are disabled and no layer can be picked up.
 */
import { Check, ChevronDown, ChevronUp, Layers, Pencil, RotateCcw, Trash2, Type } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ContentToCome, SavingBar } from '@/app/widgets/states/states'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useUserActions } from '@/core/errors/react'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { CanvasLayer, CanvasWords } from '../../domain/live_canvas'
import { liveLimitsProvider } from '../../domain/live_limits'
import { canvasChangesProvider, canvasRightsProvider } from './canvas_changes'
import styles from './canvas_editor.module.css'
import { CanvasPlane, PlacedWords } from './canvas_plane'
import { canvasTexts } from './canvas_texts'
import { followWords } from './follow_words'
import { LayersSheet } from './layers_sheet'
import { canvasEditingProvider, liveCanvasProvider } from './live_canvas'
import { TextLayerSheet } from './text_layer_sheet'
import { useEndWithStream } from './use_end_with_stream'

const editorTexts = texts({
  en: {
    done: 'Done',
    saving: 'Saving the layer… You can return to the stream.',
    muted: "You can't write in this chat now",
    fingers: 'Drag with one finger. Pinch to resize and rotate.',
    full: 'Remove a layer before adding another',
    raise: 'Raise layer',
    lower: 'Lower layer',
    center: 'Move to center',
    edit: 'Edit text',
    remove: 'Delete',
  },
  ru: {
    done: 'Готово',
    saving: 'Сохраняем наложение… Можно вернуться к эфиру.',
    muted: 'Сейчас вы не можете писать в этот чат',
    fingers: 'Двигайте одним пальцем. Двумя — размер и поворот.',
    full: 'Сначала удалите одно из наложений',
    raise: 'Слой выше',
    lower: 'Слой ниже',
    center: 'Вернуть в центр',
    edit: 'Изменить текст',
    remove: 'Удалить',
  },
})

/** Words that a finger holds, or that are on their way to the service. */
interface Draft {
  /**
   * The layer as it was when the finger took it. Its revision tells later whether somebody has
   * changed it since.
   */
  readonly layer: CanvasLayer
  readonly words: CanvasWords
}

/** Over a running stream: hosts and guests write on its picture, and whoever keeps order removes what is too much. */
export default function CanvasEditor({ streamId }: { streamId: string }) {
  const l10n = useLocalizations()
  // Both sets of texts become one object. On a shared key the editor's would win, so keep the keys
  // apart.
  const t = { ...l10n.of(canvasTexts), ...l10n.of(editorTexts) }
  const { nav, page } = usePage()
  const { showAppSheet } = useDialogs()
  const { runUserAction } = useUserActions()
  const memberId = useWatch(sessionUserIdProvider)
  const { value: canvas, busy, error } = useWatch(liveCanvasProvider(streamId))
  const { refresh } = useOperations(liveCanvasProvider(streamId))
  const { mayWrite, isMuted, keepsOrder } = useWatch(canvasRightsProvider(streamId))
  const isSaving = useWatch(canvasChangesProvider(streamId))
  const { save, remove, move } = useOperations(canvasChangesProvider(streamId))
  const limits = useWatch(liveLimitsProvider).canvas
  const editing = useOperations(canvasEditingProvider(streamId))
  const area = useRef<HTMLDivElement>(null)
  const [selectedId, select] = useState<string>()
  const [draft, setDraft] = useState<Draft>()
  useEndWithStream(streamId)
  useEffect(() => {
    // The flag is on for as long as the editor is mounted, and the cleanup turns it off however
    // the editor goes away.
    editing.set(true)
    return () => editing.set(false)
  }, [editing])

  const layers = canvas?.elements ?? []
  const isOwn = ({ ownerId }: CanvasLayer) => ownerId === memberId
  const own = layers.filter(isOwn)
  // Looking it up by id gives the tools the latest revision. A layer that has been removed is
  // found no more, and its tools vanish without any further step.
  const selected = layers.find(({ id }) => id === selectedId)
  // The position in `layers` is the stacking order, with the topmost last. So raising adds 1 and
  // lowering takes 1 away. The -1 never reaches `move`, because those buttons exist only with a
  // selection.
  const index = selected ? layers.indexOf(selected) : -1
  // Both limits must leave room. With limits of 10 in all and 3 for each member, someone with 3 of
  // the 4 layers present may not add another.
  const canAdd =
    mayWrite && canvas !== undefined && layers.length < limits.maxElements && own.length < limits.perUser
  /** What has changed elsewhere is not what the finger took. */
  const isHeld = (layer: CanvasLayer) =>
    mayWrite && draft?.layer.id === layer.id && draft.layer.revision === layer.revision

  // Ends a drag. Without words, nothing is saved and the draft is simply thrown away.
  const drop = async (layer: CanvasLayer, words: CanvasWords | undefined) => {
    // If the layer was removed or got a new revision during the drag, none is held any more, and
    // saving is skipped so as not to overwrite that change.
    if (words && layers.some(isHeld)) {
      // The draft stays until the save is over. Cleared earlier, the words would jump back to
      // their old place in the meantime.
      await runUserAction(() => save(layer.id, layer.revision, words))
      select(undefined)
    }
    setDraft(undefined)
  }
  // An effect event reads the values of the latest render when it is called. So `followWords`
  // stays attached to the same element while draft, selection and rights change. It gets no layers
  // during a save or without the right to write, and otherwise just the member's own.
  const hands = useEffectEvent(() => ({
    layers: mayWrite && !isSaving ? own : [],
    selectedId,
    // Taking a layer also selects it, so the tools below belong to what the finger moves.
    carry: (layer: CanvasLayer, words: CanvasWords) => {
      select(layer.id)
      setDraft({ layer, words })
    },
    drop,
  }))
  const isThere = canvas !== undefined
  // The plane, and with it `area.current`, exists only once there is a canvas. That is why the
  // effect depends on `isThere` and not on the canvas itself, which would attach it anew at each
  // change. What `followWords` returns serves as the cleanup.
  useEffect(() => (isThere ? followWords(area.current!, () => hands()) : undefined), [isThere])

  // Called without a layer it opens the sheet for a new text, with one it opens that text for
  // editing.
  const write = (layer?: CanvasLayer) =>
    void showAppSheet(close => (
      <TextLayerSheet
        streamId={streamId}
        layer={layer}
        close={id => {
          select(id)
          close()
        }}
      />
    ))
  const choose = async () => {
    const id = await showAppSheet<string>(close => (
      <LayersSheet streamId={streamId} selectedId={selectedId} choose={close} />
    ))
    // Leaving the sheet without a choice keeps the earlier selection.
    if (id) select(id)
  }
  const center = async ({ id, revision, content }: CanvasLayer) => {
    // The spread has to come first, so that these three values replace the old ones. A layer at x
    // 0.9 with rotation 30 goes to x 0.5, y 0.35 and rotation 0, and its text stays.
    await save(id, revision, { ...content, x: 0.5, y: 0.35, rotation: 0 })
    select(undefined)
  }

  // The first reason that fits wins. A muted member who may not write reads that they are muted,
  // not the general refusal. Before the canvas is there, `canAdd` is false as well, so `!canvas`
  // keeps the hint from claiming that it is full.
  const hint = isSaving
    ? t.saving
    : isMuted
      ? t.muted
      : !mayWrite
        ? t.notAllowed
        : canAdd || !canvas
          ? t.fingers
          : t.full
  // For the tools that change a member's own layer. Deleting asks only that no save is running,
  // because those who keep order may remove layers without being allowed to write.
  const isFree = !isSaving && mayWrite
  return (
    <div
      className={styles.editor}
      data-held={(draft && !isSaving) || undefined}
      role="dialog"
      aria-modal
      aria-labelledby={page.titleId}
    >
      {canvas ? (
        <CanvasPlane area={area}>
          {layers.map(layer => (
            <PlacedWords
              key={layer.id}
              id={layer.id}
              words={isHeld(layer) ? draft!.words : layer.content}
              isSelected={layer === selected}
              select={isOwn(layer) || keepsOrder ? () => isSaving || select(layer.id) : undefined}
            />
          ))}
        </CanvasPlane>
      ) : (
        <div className={styles.waiting}>
          <ContentToCome busy={busy} error={error} onRetry={refresh} />
        </div>
      )}
      <header className={styles.bar}>
        <h2 id={page.titleId}>{t.layers}</h2>
        <IconButton icon={Check} label={t.done} onClick={() => nav.close(page)} />
      </header>
      <footer className={styles.panel}>
        {isSaving && <SavingBar label={t.saving} />}
        <p role="status">{hint}</p>
        <div className={styles.tools}>
          <IconButton icon={Type} label={t.add} disabled={isSaving || !canAdd} onClick={() => write()} />
          {(keepsOrder ? layers : own).length > 0 && (
            <IconButton icon={Layers} label={t.layers} disabled={isSaving} onClick={choose} />
          )}
          {selected && isOwn(selected) && (
            <>
              <IconButton
                icon={ChevronUp}
                label={t.raise}
                disabled={!isFree || index === layers.length - 1}
                onClick={() => move(selected.id, canvas!.revision, index + 1)}
              />
              <IconButton
                icon={ChevronDown}
                label={t.lower}
                disabled={!isFree || index === 0}
                onClick={() => move(selected.id, canvas!.revision, index - 1)}
              />
              <IconButton
                icon={RotateCcw}
                label={t.center}
                disabled={!isFree}
                onClick={() => center(selected)}
              />
              <IconButton icon={Pencil} label={t.edit} disabled={!isFree} onClick={() => write(selected)} />
            </>
          )}
          {selected && (isOwn(selected) || keepsOrder) && (
            <IconButton icon={Trash2} label={t.remove} disabled={isSaving} onClick={() => remove(selected)} />
          )}
        </div>
      </footer>
    </div>
  )
}
