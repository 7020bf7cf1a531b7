import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { RequestsEntry } from './notifications_screen'

const requests = (count: number) => (
  <Phone height={80}>
    <RequestsEntry count={count} />
  </Phone>
)

export default {
  'a follow request': requests(1),
  'many follow requests': requests(32),
} satisfies Gallery
