import { useEffect, useEffectEvent, useState } from 'react'
import { ErrorRetry } from '@/app/widgets/states/states'
import { NoStory } from './no_story'

export interface MoreReels {
  /** Why the last attempt to load more reels failed. */
  readonly error: unknown
  /** Does nothing while more are loading already. */
  readonly load: () => Promise<void>
}

interface ReelsToComeProps {
  /** A new object with each answer. */
  more: MoreReels
  onClose: () => void
}

/** Shown to whoever has seen all reels that are there, while the list of them still goes on. */
export function ReelsToCome({ more, onClose }: ReelsToComeProps) {
  const { error, load } = more
  /** An earlier failure, from before more reels were needed, doesn't count: they are asked for again. */
  const [early] = useState(error)
  const hasFailed = error !== undefined && error !== early
  const ask = useEffectEvent(() => {
    if (!hasFailed) void load()
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: an answer may hold nothing new
  useEffect(() => ask(), [more])
  return <NoStory onClose={onClose}>{hasFailed && <ErrorRetry error={error} onRetry={load} />}</NoStory>
}
