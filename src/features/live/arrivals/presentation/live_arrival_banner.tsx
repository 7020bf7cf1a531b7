import { useWatch } from '@/platform/container/react'
import { LiveArrivalAnimation } from './live_arrival_animation'
import { liveArrivalsProvider } from './live_arrivals'

/** Over the picture of a stream: who has just come. */
export function LiveArrivalBanner({ streamId }: { streamId: string }) {
  const arrival = useWatch(liveArrivalsProvider(streamId))
  return arrival ? (
    <LiveArrivalAnimation key={arrival.user.id} user={arrival.user} effect={arrival.effect} />
  ) : null
}
