/*
 * Shows the steps of an invitation with sample data: typing the code, the check with its possible
 * outcomes, and the card that offers an invitation in hand. The views take plain props, so no
 * service or navigation is needed.
 */
import type { ComponentProps } from 'react'
import { ApiException } from '@/core/network/api_exception'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import { InvitationCard } from './invitation_card'
import { InvitationView } from './invitation_screen'
import { InviteCodeView } from './invite_code_screen'

/**
 * Serves as every callback, so taps in the gallery lead nowhere.
 */
const nothing = () => {}

/**
 * Draws the invitation page for one state of its check: busy, a value or an error.
 */
const checked = (check: ComponentProps<typeof InvitationView>['check']) => (
  <Phone>
    <InvitationView check={check} accept={nothing} retry={nothing} chooseAnother={nothing} />
  </Phone>
)

/**
 * The code 'A' can be that short because the page shows only the inviter. The cards stand without
 * a Phone, being parts of a page and not pages.
 */
export default {
  code: (
    <Phone>
      <InviteCodeView codeLength={8} confirmedEmail={undefined} open={nothing} scan={nothing} />
    </Phone>
  ),
  'code, for a confirmed address': (
    <Phone>
      <InviteCodeView
        codeLength={8}
        confirmedEmail="konstantinopolskaya.alexandra@university.example"
        open={nothing}
        scan={nothing}
      />
    </Phone>
  ),
  checking: checked({ busy: true }),
  'from a member': checked({ busy: false, value: { code: 'A', inviter: people.mira } }),
  'from Tavo': checked({ busy: false, value: { code: 'A' } }),
  expired: checked({ busy: false, error: new ApiException({ code: 'invite_expired' }) }),
  unreachable: checked({ busy: false, error: new ApiException({}) }),
  'card, from a member': (
    <InvitationCard invitation={{ code: 'ABCD-EFGH', inviter: people.mira }} push={nothing} />
  ),
  'card, from a long name': (
    <InvitationCard
      invitation={{
        code: 'ABCD-EFGH',
        inviter: people.long,
      }}
      push={nothing}
    />
  ),
  'card, from Tavo': <InvitationCard invitation={{ code: 'ABCD-EFGH' }} push={nothing} />,
} satisfies Gallery
