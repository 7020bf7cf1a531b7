/*
 * Opens the sheets of participants and viewers, and then the profile of whoever was picked there.
 */
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { ParticipantsSheet } from './participants_sheet'
import { ViewersSheet } from './viewers_sheet'

/** Who is on air, and who watches. */
export function usePeopleSheets(streamId: string) {
  const { showAppSheet } = useDialogs()
  const openProfile = useOpenProfile()
  // Both sheets must take the same props, `streamId` and `open`.
  const showIn = (Sheet: typeof ViewersSheet) => async () => {
    const user = await showAppSheet<UserSummary>(open => <Sheet streamId={streamId} open={open} />, {
      isTall: true,
    })
    // Closing the sheet without a pick gives no user, and no profile opens.
    if (user) openProfile(user)
  }
  return { showParticipants: showIn(ParticipantsSheet), showViewers: showIn(ViewersSheet) }
}
