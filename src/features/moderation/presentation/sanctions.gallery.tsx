/*
 * Shows the sanction notice in its three endings: a hint about repetition, a date, and no end at
 * all.
 */
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import type { Sanction } from '../domain/sanction'
import { SanctionNotice } from './sanction_notice'

/**
 * The given fields come last, so they win over the defaults. Nothing is done when the notice is
 * seen.
 */
const notice = (fields: Pick<Sanction, 'type' | 'reason'> & Partial<Sanction>) => (
  <Phone height={400}>
    <SanctionNotice
      sanction={{ id: '1', createdAt: new Date(), active: true, needsAdminReview: false, ...fields }}
      onSeen={() => {}}
    />
  </Phone>
)

/**
 * Months count from zero, so the mute ends on 1 February 2030. The ban has no end and says so.
 */
export default {
  'a warning': notice({ type: 'warning', reason: { kind: 'strikes', strikes: 2, windowDays: 90 } }),
  'for a while': notice({
    type: 'mute',
    reason: { kind: 'staff', text: 'Оскорбления в комментариях под чужими публикациями' },
    expiresAt: new Date(2030, 1, 1),
  }),
  'for good': notice({ type: 'ban', reason: { kind: 'childSafety' } }),
} satisfies Gallery
