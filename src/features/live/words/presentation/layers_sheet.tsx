/*
 * Lists layers by their text, marks the selected one and hands the id of a tapped row to `choose`,
 * which closes the sheet in `LayerTools`. The canvas holds its elements from the lowest to the
 * topmost, so the rows are drawn in reverse. The list is watched and changes while the sheet is
 * open.
 */
import { Check, Type } from 'lucide-react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { ListRow } from '@/app/widgets/rows/list_row'
import { useTexts } from '@/core/l10n/react'
import { useWatch } from '@/platform/container/react'
import { canvasRightsProvider } from './canvas_changes'
import styles from './canvas_editor.module.css'
import { canvasTexts } from './canvas_texts'
import { liveCanvasProvider } from './live_canvas'
import { useEditing } from './use_editing'

interface LayersSheetProps {
  streamId: string
  selectedId: string | undefined
  choose: (id: string) => void
}

/** The words that the member may change or remove, the topmost first. Some lie where no finger finds them. */
export function LayersSheet({ streamId, selectedId, choose }: LayersSheetProps) {
  const t = useTexts(canvasTexts)
  const { value: canvas } = useWatch(liveCanvasProvider(streamId))
  const { keepsOrder, isOwn } = useWatch(canvasRightsProvider(streamId))
  useEditing(streamId)
  // Whoever keeps order gets the layers of everyone, others only their own. Until the canvas is
  // loaded, the list is empty.
  const layers = canvas?.elements.filter(each => keepsOrder || isOwn(each)) ?? []
  return (
    <>
      <AppSheetHeader title={t.layers} />
      <div className={styles.layers}>
        {layers.toReversed().map(({ id, content }) => (
          <ListRow
            key={id}
            title={content.text}
            icon={<Type size={20} aria-hidden="true" />}
            current={id === selectedId}
            trailing={id === selectedId && <Check size={18} aria-hidden="true" />}
            onClick={() => choose(id)}
          />
        ))}
      </div>
    </>
  )
}
