/*
 * Edits the text, color and background of one layer, new or existing, and saves it to the picture.
 * What is typed goes into a draft store at once and is cleared only when the words are saved, so
 * closing the sheet loses no text. The canvas is watched meanwhile: the sheet compares the layer
 * it was opened with to the present one, to tell of a removal or a change and to save on top of
 * the newest revision.
 */
import { Check } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { TextArea } from '@/app/widgets/fields/text_field'
import { AppSwitchListTile } from '@/app/widgets/rows/switch_row'
import { ErrorRetry } from '@/app/widgets/states/states'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { timeOrderedId } from '@/core/time_ordered_id'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { canvasWordsProvider } from '../../chat/presentation/live_lines'
import { liveLimitsProvider } from '../../domain/live_limits'
import type { CanvasLayer, CanvasWords } from '../domain/canvas_words'
import { canvasChangesProvider, canvasRightsProvider } from './canvas_changes'
import styles from './canvas_editor.module.css'
import { canvasTexts } from './canvas_texts'
import { liveCanvasProvider } from './live_canvas'
import { useEditing } from './use_editing'

const sheetTexts = texts({
  en: {
    removed: 'This layer was removed. You can copy your draft.',
    changed: 'This layer changed on another device. Your text is kept in this draft.',
    color: 'Color',
    colors: ['White', 'Gold', 'Red', 'Green', 'Blue', 'Black'],
    background: 'Background',
    save: 'Save',
    apply: 'Apply my changes',
  },
  ru: {
    removed: 'Наложение удалено. Черновик можно скопировать.',
    changed: 'Наложение изменено на другом устройстве. Ваш текст сохранён в черновике.',
    color: 'Цвет',
    colors: ['Белый', 'Золотой', 'Красный', 'Зелёный', 'Голубой', 'Чёрный'],
    background: 'Подложка',
    save: 'Сохранить',
    apply: 'Применить мои изменения',
  },
})

/**
 * The names in `sheetTexts` are matched by index, so both languages must keep this order. A color
 * counts as chosen only when its string is equal, letter case included.
 */
const colors = ['#FFFFFF', '#D1AA6D', '#F46B6B', '#70D6A0', '#86BFFF', '#000000']

const newWords: CanvasWords = {
  ...{ text: '', color: '#FFFFFF', background: false, fontSize: 0.065 },
  ...{ x: 0.5, y: 0.35, width: 0.65, rotation: 0 },
}

interface TextLayerSheetProps {
  streamId: string
  /** Absent for new words. */
  layer: CanvasLayer | undefined
  /** Closes the sheet; `id` is that of the words that were saved. */
  close: (id: string) => void
}

/** What words on the picture say, and how they look. The phone keeps them until they are saved. */
export function TextLayerSheet({ streamId, layer, close }: TextLayerSheetProps) {
  const { page } = usePage()
  const l10n = useLocalizations()
  const t = { ...l10n.of(canvasTexts), ...l10n.of(sheetTexts) }
  const { textMax } = useWatch(liveLimitsProvider).canvas
  const canvas = useWatch(liveCanvasProvider(streamId))
  const { refresh } = useOperations(liveCanvasProvider(streamId))
  const { save } = useOperations(canvasChangesProvider(streamId))
  const { mayWrite, isMuted } = useWatch(canvasRightsProvider(streamId))
  // Each layer has a draft of its own, and new words share one per stream, so that drafts never
  // mix.
  const place = canvasWordsProvider(layer ? `${streamId}/${layer.id}` : streamId)
  const unsent = useWatch(place)
  const draft = useOperations(place)
  // Kept as it was when the sheet opened, to compare later news with. New words get their id once,
  // so a second attempt after a failure saves under the same id. Revision 0 marks them as new.
  const [{ id, revision, content }] = useState(
    () => layer ?? { id: timeOrderedId(), revision: 0, content: newWords },
  )
  // A draft left from earlier goes before the saved text.
  const [edited, setEdited] = useState(unsent.text || content.text)
  const [color, setColor] = useState(content.color)
  const [background, setBackground] = useState(content.background)
  const [isSaving, setSaving] = useState(false)
  useEditing(streamId)

  // An existing layer shows local state, because its draft is empty until something is typed. New
  // words have no other text than the draft.
  const text = layer ? edited : unsent.text
  const current = canvas.value?.elements.find(each => each.id === id)
  // New words are not on the picture yet, and a canvas that is not loaded says nothing; neither
  // counts as removed.
  const isRemoved = revision > 0 && canvas.value !== undefined && !current
  // The news of one's own change may be faster than the answer.
  const isChanged = !isSaving && current !== undefined && current.revision !== revision
  const notice = isRemoved ? t.removed : isMuted ? t.muted : !mayWrite ? t.notAllowed : isChanged && t.changed

  // The words are on the picture, though the line was lost before the answer came.
  const isSaved = !layer && !isSaving && current?.content.text === text.trim()
  useEffect(() => {
    // Ends as `send` does after a success, so the draft does not come back as new words next time.
    if (!isSaved) return
    draft.write('')
    close(id)
  }, [isSaved, draft, close, id])

  const edit = (words: string) => {
    setEdited(words)
    draft.write(words)
  }
  const send = async () => {
    setSaving(true)
    try {
      // On top of the layer as it is now: it may have changed since the sheet was opened.
      const words = { ...(current?.content ?? content), text: text.trim(), color, background }
      // Opened at revision 3 and now at 5, a layer keeps the position and size of 5, takes text,
      // color and background from here, and is saved against 5. With no such layer on the picture,
      // the revision is 0.
      await save(id, current?.revision ?? 0, words)
      draft.write('')
      close(id)
    } catch (error) {
      // Only a failure unlocks the sheet, with the draft still there. It also lets `isSaved` be
      // true if the new words arrived after all.
      setSaving(false)
      throw error
    }
  }
  return (
    <div className={styles.sheet}>
      <span id={page.titleId} hidden>
        {t.add}
      </span>
      {!canvas.value && !canvas.busy && <ErrorRetry error={canvas.error} onRetry={refresh} />}
      {notice && <p role="status">{notice}</p>}
      <TextArea
        label={t.add}
        value={text}
        onChanged={edit}
        minLines={2}
        maxLines={4}
        maxLength={textMax}
        disabled={isSaving}
        autoFocus
      />
      <fieldset className={styles.colors} disabled={isSaving} aria-label={t.color}>
        {colors.map((each, i) => (
          <button
            key={each}
            type="button"
            title={t.colors[i]}
            aria-label={t.colors[i]}
            aria-pressed={each === color}
            style={{ color: each }}
            onClick={() => setColor(each)}
          >
            {each === color && (
              <Check size={20} color={each === '#000000' ? 'white' : 'black'} aria-hidden="true" />
            )}
          </button>
        ))}
      </fieldset>
      <AppSwitchListTile
        title={t.background}
        value={background}
        onChanged={isSaving ? undefined : setBackground}
      />
      <Button
        busy={isSaving}
        disabled={text.trim() === '' || isRemoved || !mayWrite || !canvas.value}
        onClick={send}
      >
        {isChanged ? t.apply : t.save}
      </Button>
    </div>
  )
}
