/*
 * Lays the words of a stream's canvas over the picture, lets members move their own, and leaves
 * the other tools for the selected layer to `LayerTools`. `followWords` reports movements through
 * `hands`: carrying puts a draft in place of the layer's content, and dropping saves that draft
 * and clears it. The canvas comes from its provider, so a change from elsewhere shows up here and
 * can make the draft void.
 */
import { Check } from 'lucide-react'
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { ContentToCome } from '@/app/widgets/states/states'
import { useUserActions } from '@/core/errors/react'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { CanvasLayer, CanvasWords } from '../domain/canvas_words'
import { canvasChangesProvider, canvasRightsProvider } from './canvas_changes'
import styles from './canvas_editor.module.css'
import { CanvasPlane, PlacedWords } from './canvas_plane'
import { canvasTexts } from './canvas_texts'
import { followWords } from './follow_words'
import { LayerTools } from './layer_tools'
import { liveCanvasProvider } from './live_canvas'
import { useEditing } from './use_editing'

const editorTexts = texts({ en: { done: 'Done' }, ru: { done: 'Готово' } })

/** Words that fingers hold, or that are on their way to the service. */
interface Draft {
  /**
   * The layer as it was when taken: its revision is what `save` expects and what `isHeld`
   * compares.
   */
  readonly layer: CanvasLayer
  readonly words: CanvasWords
}

/** Over a running stream: hosts and guests write on its picture, and whoever keeps order removes what is too much. */
export default function CanvasEditor({ streamId }: { streamId: string }) {
  const l10n = useLocalizations()
  const { nav, page } = usePage()
  const { runUserAction } = useUserActions()
  const { value: canvas, busy, error } = useWatch(liveCanvasProvider(streamId))
  const { refresh } = useOperations(liveCanvasProvider(streamId))
  const { mayWrite, keepsOrder, isOwn } = useWatch(canvasRightsProvider(streamId))
  const isSaving = useWatch(canvasChangesProvider(streamId))
  const { save } = useOperations(canvasChangesProvider(streamId))
  const area = useRef<HTMLDivElement>(null)
  const [selectedId, select] = useState<string>()
  const [draft, setDraft] = useState<Draft>()
  useEditing(streamId)

  const layers = canvas?.elements ?? []
  /** Whether the draft counts for this layer. One that has changed elsewhere is not what the fingers took. */
  const isHeld = ({ id, revision }: CanvasLayer) =>
    mayWrite && draft?.layer.id === id && draft.layer.revision === revision
  // An effect event sees the layers, rights and selection of the latest render, so the listeners
  // needn't be set up again when these change. During a save the list is empty, and no words can
  // be newly taken.
  const hands = useEffectEvent(() => ({
    layers: mayWrite && !isSaving ? layers.filter(isOwn) : [],
    selectedId,
    carry: (layer: CanvasLayer, words: CanvasWords) => {
      select(layer.id)
      setDraft({ layer, words })
    },
    drop: async (layer: CanvasLayer, words: CanvasWords | undefined) => {
      // Nothing is saved if the movement was broken off, if the right to write is gone, or if the
      // layer has another revision by now: the words then show their content from the canvas
      // again.
      if (words && layers.some(isHeld)) {
        // The draft stays until the save has ended, or the words would jump back to their old
        // place while the answer is on its way. Once the new canvas is in, its higher revision
        // ends the draft's hold on the layer.
        await runUserAction(() => save(layer.id, layer.revision, words))
        select(undefined)
      }
      setDraft(undefined)
    },
  }))
  const isThere = canvas !== undefined
  // The area exists once there is a canvas, so the effect waits for that. It depends on the
  // boolean and not on the canvas, since otherwise each new canvas would end the listening in the
  // middle of a movement.
  useEffect(() => (isThere ? followWords(area.current!, () => hands()) : undefined), [isThere])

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
              isSelected={layer.id === selectedId}
              isMovable={mayWrite && isOwn(layer)}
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
        <h2 id={page.titleId}>{l10n.of(canvasTexts).layers}</h2>
        <IconButton icon={Check} label={l10n.of(editorTexts).done} onClick={() => nav.close(page)} />
      </header>
      <LayerTools streamId={streamId} selectedId={selectedId} select={select} />
    </div>
  )
}
