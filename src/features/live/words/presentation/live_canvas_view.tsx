import { RefreshCw } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { isClosed } from '@/core/network/api_exception'
import { useOperations, useWatch } from '@/platform/container/react'
import { liveRoomProvider } from '../../presentation/live_room'
import styles from './canvas.module.css'
import { CanvasPlane, PlacedWords } from './canvas_plane'
import { canvasEditingProvider, liveCanvasProvider } from './live_canvas'

const viewTexts = texts({ en: { retry: 'Retry' }, ru: { retry: 'Повторить' } })

interface LiveCanvasViewProps {
  streamId: string
  /** In the small window: words alone. */
  isCompact?: boolean
}

/** Over the picture of a stream: what host and guests have written there. */
export function LiveCanvasView({ streamId, isCompact }: LiveCanvasViewProps) {
  const t = useTexts(viewTexts)
  const isShown = useWatch(
    liveRoomProvider(streamId),
    ({ value, error }) => value?.ended === false && !isClosed(error),
  )
  // What has covered the editor shows the small window, which is to keep its buttons.
  const isEditing = useWatch(canvasEditingProvider(streamId)) && !isCompact
  const { value: canvas, error, busy } = useWatch(liveCanvasProvider(streamId))
  const { refresh } = useOperations(liveCanvasProvider(streamId))
  if (isEditing) return <i className={styles.editing} />
  if (!isShown) return null
  if (canvas)
    return (
      <CanvasPlane>
        {canvas.elements.map(({ id, content }) => (
          <PlacedWords key={id} words={content} />
        ))}
      </CanvasPlane>
    )
  if (error === undefined || isCompact) return null
  return (
    <div className={styles.retry}>
      <IconButton icon={RefreshCw} label={t.retry} busy={busy} onClick={refresh} />
    </div>
  )
}
