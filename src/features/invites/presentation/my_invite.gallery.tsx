/*
 * Draws MyInviteView in its different states inside a phone frame, with fixed data and callbacks
 * that do nothing.
 */
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import type { Loaded } from '@/platform/container/container'
import type { MyInvite } from '../domain/my_invite'
import { MyInviteView } from './invites_screen'

/**
 * Without a value, the key is left out altogether instead of being set to undefined. The given
 * state is spread last, so it can override busy.
 */
const view = (value: MyInvite | undefined, state: Partial<Loaded<MyInvite>> = {}) => (
  <Phone height={620}>
    <MyInviteView
      invite={{ ...(value && { value }), busy: false, ...state }}
      retry={() => {}}
      renew={async () => {}}
    />
  </Phone>
)

const invitation = { code: 'TAVOGOLD', url: 'https://tavo.example/i/TAVOGOLD', maxUses: 5, uses: 4 }

export default {
  'some may still come': view({ joined: 26, max: 50, invitation }),
  'without a limit': view({ joined: 4, invitation }),
  'all have come': view({ joined: 50, max: 50 }),
  'on its way': view(undefined, { busy: true }),
  'without a network': view(undefined, { error: new TypeError('no network') }),
} satisfies Gallery
