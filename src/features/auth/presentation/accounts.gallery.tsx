/*
 * Shows the account sheet in its states with sample people: a signed-in member, a long name,
 * nobody signed in, saved accounts still loading and saved accounts that failed to load.
 */
import type { ComponentProps } from 'react'
import type { Picture } from '@/core/pictures/picture'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import { AccountSheetView } from './account_sheet'

const { mira, ilya, long } = people
/**
 * Turns a sample person into an account label, leaving avatarUrl out when there is no picture.
 */
const label = ({ displayName, avatar }: { displayName: string; avatar?: Picture }) => ({
  name: displayName,
  ...(avatar && { avatarUrl: avatar.url }),
})
const saved = {
  busy: false,
  value: [
    { userId: 'a', label: label(ilya) },
    { userId: 'b', label: { name: 'alexandra.konstantinopolskaya-zarechnaya@example.com' } },
    { userId: 'c' },
  ],
}

/**
 * The state is spread last, so it wins over the defaults. Even { current: undefined } does,
 * because a spread copies a key whose value is undefined.
 */
const sheet = (state: Partial<ComponentProps<typeof AccountSheetView>>) => (
  <Phone height={520}>
    <AccountSheetView
      current={{ userId: 'm', label: label(mira) }}
      saved={saved}
      retry={() => {}}
      choose={() => {}}
      {...state}
    />
  </Phone>
)

export default {
  member: sheet({}),
  'long name': sheet({ current: { userId: 'm', label: label(long) } }),
  'nobody signed in': sheet({ current: undefined }),
  'saved ones on their way': sheet({ current: { userId: 'm', label: undefined }, saved: { busy: true } }),
  'saved ones unreadable': sheet({ saved: { busy: false, error: new Error() } }),
} satisfies Gallery
