/*
 * Shows the visitors strip in each of its states, with made-up data and no container behind it.
 * `strip` puts the view into a phone frame, and each entry below passes the loaded state that
 * leads to one branch of the view.
 */
import { ApiException } from '@/core/network/api_exception'
import type { Paged } from '@/core/network/page'
import type { UserSummary } from '@/features/people/domain/user_summary'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { Loaded } from '@/platform/container/container'
import { ProfileVisitorsStripView } from './profile_visitors_strip'

const nothing = () => {}
const strip = (visitors: Loaded<Paged<UserSummary>>) => (
  <Phone height={210}>
    <div style={{ padding: 16 }}>
      <ProfileVisitorsStripView visitors={visitors} loadMore={nothing} retry={nothing} retryMore={nothing} />
    </div>
  </Phone>
)
/**
 * Goes round the first three sample people: 0, 1, 2, 0, 1, 2, 0, 1. Each gets an id of its own,
 * since the view uses the id as the React key.
 */
const items = Array.from({ length: 8 }, (_, i) => ({ ...Object.values(people)[i % 3]!, id: `${i}` }))

export default {
  visitors: strip({ value: { items }, busy: false }),
  'more of them do not come': strip({
    value: { items: items.slice(0, 3), nextCursor: 'next', loadMoreError: new ApiException({}) },
    busy: false,
  }),
  'nobody yet': strip({ value: { items: [] }, busy: false }),
  'on their way': strip({ busy: true }),
  'without a network': strip({ error: new ApiException({}), busy: false }),
} satisfies Gallery
