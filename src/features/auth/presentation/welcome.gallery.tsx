/*
 * Shows the welcome page in its different states, with navigation and signing in doing nothing.
 * The states differ in the invitation, the reason for a lost session and the presence of saved
 * accounts.
 */
import type { ComponentProps } from 'react'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import { WelcomeView } from './welcome_screen'

/**
 * The defaults are those of a first start; the given state is spread after them and replaces what
 * it names.
 */
const welcome = (state: Partial<ComponentProps<typeof WelcomeView>>) => (
  <Phone height={740}>
    <WelcomeView
      invitation={{ busy: false }}
      push={() => {}}
      signIn={() => {}}
      openAccounts={undefined}
      {...state}
    />
  </Phone>
)

export default {
  'first start': welcome({}),
  'looking for an invitation': welcome({ invitation: { busy: true } }),
  'invitation unreadable': welcome({ invitation: { busy: false, error: new Error() } }),
  'invitation in hand': welcome({ invitation: { busy: false, value: { code: 'A', inviter: people.mira } } }),
  'signed out by the service': welcome({
    reason: 'Аккаунт заблокирован до 31.12.2026, 23:59\nПричина: спам и навязчивая реклама',
    // Its presence alone makes the accounts button appear.
    openAccounts: () => {},
  }),
} satisfies Gallery
