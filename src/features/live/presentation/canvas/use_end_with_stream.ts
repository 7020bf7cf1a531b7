import { useEffect } from 'react'
import { isClosed } from '@/core/network/api_exception'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { liveRoomProvider } from '../live_room'

/** For what lies over a stream: it closes when that is over, or when the member may not be there any more. */
export function useEndWithStream(streamId: string) {
  const { nav, page } = usePage()
  const isOver = useWatch(
    liveRoomProvider(streamId),
    ({ value, error }) => value?.ended === true || isClosed(error),
  )
  useEffect(() => {
    if (isOver) nav.close(page)
  }, [isOver, nav, page])
}
