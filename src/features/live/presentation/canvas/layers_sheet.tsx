/*
 * Lists the layers of a canvas as rows, so that one can be picked by its text instead of by
 * touching it on the picture. It reads the same canvas and rights as the editor, changes nothing
 * itself, and hands the id of the chosen row to `choose`. It closes together with the stream.
 */
import { Check, Type } from 'lucide-react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { ListRow } from '@/app/widgets/rows/list_row'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { useWatch } from '@/platform/container/react'
import { canvasRightsProvider } from './canvas_changes'
import styles from './canvas_editor.module.css'
import { canvasTexts } from './canvas_texts'
import { liveCanvasProvider } from './live_canvas'
import { useEndWithStream } from './use_end_with_stream'

interface LayersSheetProps {
  streamId: string
  /**
   * Marks the current row; undefined marks none.
   */
  selectedId: string | undefined
  /**
   * The editor passes the function that closes the sheet, so a choice also ends it.
   */
  choose: (id: string) => void
}

/** The words that the member may change or remove, the topmost first. Some lie where no finger finds them. */
export function LayersSheet({ streamId, selectedId, choose }: LayersSheetProps) {
  const t = useTexts(canvasTexts)
  const memberId = useWatch(sessionUserIdProvider)
  const { value: canvas } = useWatch(liveCanvasProvider(streamId))
  const { keepsOrder } = useWatch(canvasRightsProvider(streamId))
  useEndWithStream(streamId)
  // Those who keep order get all layers, others their own. Without a canvas the list is empty. The
  // order is still bottom to top here and is turned round, on a copy, for the rows.
  const layers = canvas?.elements.filter(({ ownerId }) => keepsOrder || ownerId === memberId) ?? []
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
