import { useEffect } from 'react'
import { StoryCircle } from '@/features/stories/presentation/lists/story_circle'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { streamLocation } from '../../live_locations'
import { impressionsProvider, keyOf, livePromotionsProvider } from './live_promotions'
import { LiveRingAvatar } from './live_ring_avatar'
import { OnceSeen } from './once_seen'

/** Promoted streams beside the stories. `tellHosts` hears whose they are, so that these have no second circle. */
export default function PromotedCircles({ tellHosts }: { tellHosts: (hostIds: readonly string[]) => void }) {
  const { nav } = usePage()
  const promotions = useWatch(livePromotionsProvider('stories')).value ?? []
  const impressions = useWatch(impressionsProvider('stories'))
  const shown = promotions.filter(each => impressions[keyOf(each)])
  const hostIds = shown.map(({ stream }) => stream.host.id).join()
  useEffect(() => tellHosts(hostIds.split(',')), [tellHosts, hostIds])
  return promotions.map(promotion => {
    const { id, host, guests, title } = promotion.stream
    return (
      <OnceSeen key={keyOf(promotion)} surface="stories" promotion={promotion} isCircle>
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
