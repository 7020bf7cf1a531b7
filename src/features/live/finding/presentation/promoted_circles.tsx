/*
 * Draws a circle for each promoted stream and reports the hosts whose circles are visible.
 * Promotions, impressions and the streams on air are watched apart and joined here by key and
 * stream id. `OnceSeen` decides by the same rule as `shown` whether a circle appears, so the two
 * must change together.
 */
import { useLayoutEffect } from 'react'
import { StoryCircle } from '@/features/stories/presentation/lists/story_circle'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { streamLocation } from '../../live_locations'
import type { LivePromotion } from '../domain/live_promotion'
import { liveNowProvider } from './live_now'
import { impressionsProvider, keyOf, livePromotionsProvider } from './live_promotions'
import { LiveRingAvatar } from './live_ring_avatar'
import { OnceSeen } from './once_seen'

/** Promoted streams beside the stories. `tellHosts` hears whose they are, so that these have no second circle. */
export default function PromotedCircles({ tellHosts }: { tellHosts: (hostIds: readonly string[]) => void }) {
  const { nav } = usePage()
  const promotions = useWatch(livePromotionsProvider('stories')).value ?? []
  const impressions = useWatch(impressionsProvider('stories'))
  const live = useWatch(liveNowProvider).value?.items ?? []
  // Who is on air beside the stories moves here at once, and does not vanish until the service has answered.
  const isInSight = ({ stream }: LivePromotion) => live.some(({ id }) => id === stream.id)
  // An answer of false wins over being in sight; only a missing answer falls back to it.
  const shown = promotions.filter(each => impressions[keyOf(each)] ?? isInSight(each))
  // Joined into a string, which compares by value: a new array on each render would run the effect
  // every time.
  const hostIds = shown.map(({ stream }) => stream.host.id).join()
  useLayoutEffect(() => tellHosts(hostIds.split(',')), [tellHosts, hostIds])
  // Goes through all promotions, not just `shown`: a hidden one needs its place in the row to be
  // seen at all.
  return promotions.map(promotion => {
    const { id, host, guests, title } = promotion.stream
    return (
      <OnceSeen
        key={keyOf(promotion)}
        surface="stories"
        promotion={promotion}
        isCircle
        isInSight={isInSight(promotion)}
      >
        <StoryCircle
          label={host.displayName}
          title={`${host.displayName} · ${title}`}
          isVerified={host.isVerified}
          avatar={<LiveRingAvatar user={host} second={guests[0]} size={61} />}
          onClick={() => void nav.push(streamLocation(id))}
        />
      </OnceSeen>
    )
  })
}
