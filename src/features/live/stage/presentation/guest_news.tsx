/*
 * Compares the guest list last announced with the current one while rendering, and puts each
 * difference into words for the spoken region. The first render takes its own list as known, so
 * guests already there are not announced.
 */
import { useState } from 'react'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useWatch } from '@/platform/container/react'
import { liveGuestsProvider } from '../../presentation/live_room'

const guestTexts = texts({
  en: {
    came: (name: string) => `${name} is on air`,
    left: (name: string) => `${name} is no longer on air`,
  },
  ru: { came: name => `${name} в эфире`, left: name => `${name} больше не в эфире` },
})

const missingIn = (guests: readonly UserSummary[], others: readonly UserSummary[]) =>
  others.filter(({ id }) => !guests.some(guest => guest.id === id)).map(({ displayName }) => displayName)

/** Tells hosts who listen to the screen which guests have come or left: others see their pictures. */
export function GuestNews({ streamId }: { streamId: string }) {
  const t = useTexts(guestTexts)
  const guests = useWatch(liveGuestsProvider(streamId))
  const [{ known, news }, tell] = useState({ known: guests, news: '' })
  // Setting state here makes React render again at once, now with `known` equal to `guests`, so
  // this does not loop. A new list with the same members gives no words, and the last news stays.
  if (known !== guests) {
    const changes = [...missingIn(known, guests).map(t.came), ...missingIn(guests, known).map(t.left)]
    tell({ known: guests, news: changes.join('. ') || news })
  }
  return <Spoken isNews>{news}</Spoken>
}
