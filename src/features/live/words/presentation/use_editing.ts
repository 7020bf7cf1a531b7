import { useEffect } from 'react'
import { isClosed } from '@/core/network/api_exception'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { liveRoomProvider } from '../../presentation/live_room'
import { canvasEditingProvider } from './live_canvas'

/**
 * For the editor, and for what it opens: they close when the stream is over, when its screen is gone, or when the
 * member may not be there any more.
 */
export function useEditing(streamId: string) {
  const { nav, page } = usePage()
  const isEditing = useWatch(canvasEditingProvider(streamId))
  const isOver = useWatch(
    liveRoomProvider(streamId),
    ({ value, error }) => value?.ended === true || isClosed(error),
  )
  useEffect(() => {
    if (isOver || !isEditing) nav.close(page)
  }, [isOver, isEditing, nav, page])
}
