/*
 * Has both lists checked again when a page that uses it becomes current, and returns what is known
 * of them.
 */
import { useEffect } from 'react'
import { useScope, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import {
  isOrderKeptProvider,
  liveKeepingProvider,
  liveModeratorsProvider,
  liveRestrictionsProvider,
} from './live_order'

/** Reads moderators and restrictions anew whenever the member looks: no event tells what others have decided. */
export function useOrderNow(streamId: string) {
  const scope = useScope()
  const isKept = useWatch(isOrderKeptProvider(streamId))
  const { isCurrent } = useLife()
  useEffect(() => {
    // Coming back to the page turns `isCurrent` true and runs this again. Somebody who does not
    // keep order asks for nothing, and gets an empty object below.
    if (!isKept || !isCurrent) return
    scope.read(liveModeratorsProvider(streamId).controller).upkeep.mayHaveChanged()
    scope.read(liveRestrictionsProvider(streamId).controller).upkeep.mayHaveChanged()
  }, [scope, isKept, isCurrent, streamId])
  return useWatch(liveKeepingProvider(streamId))
}
