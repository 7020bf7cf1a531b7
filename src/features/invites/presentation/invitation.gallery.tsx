/*
 * Samples of the invitation card with different inviters, where `push` does nothing, so taps lead
 * nowhere.
 */
import type { Gallery } from '@/gallery/gallery'
import { InvitationCard } from './invitation_card'

const maria = {
  id: 'm',
  displayName: 'Мария Петрова',
  username: 'maria',
  isVerified: true,
  hasTavoPlus: false,
}

/**
 * The long name tries the card's layout; the last sample has no inviter, which stands for Tavo
 * itself.
 */
export default {
  'card, from a member': (
    <InvitationCard invitation={{ code: 'ABCD-EFGH', inviter: maria }} push={() => {}} />
  ),
  'card, from a long name': (
    <InvitationCard
      invitation={{
        code: 'ABCD-EFGH',
        inviter: { ...maria, displayName: 'Александра-Виктория Константинопольская' },
      }}
      push={() => {}}
    />
  ),
  'card, from Tavo': <InvitationCard invitation={{ code: 'ABCD-EFGH' }} push={() => {}} />,
} satisfies Gallery
