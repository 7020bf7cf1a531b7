import { ChevronRight, LockKeyhole } from 'lucide-react'
import { ErrorRetry } from '@/app/widgets/states/states'
import { dot } from '@/core/l10n/dot'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { invitedStreamsProvider } from '@/features/live/finding/presentation/invited_streams'
import { streamLocation } from '@/features/live/live_locations'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { NoticeTile } from './notification_tile'

const invitationTexts = texts({
  en: { invitation: 'Private stream invitation' },
  ru: { invitation: 'Приглашение в закрытый эфир' },
})

interface StreamInvitationsProps {
  /** The list below says already that the service can't be reached. */
  isFailureShown: boolean
}

/** The private streams that the member may watch now. */
export function StreamInvitations({ isFailureShown }: StreamInvitationsProps) {
  const t = useTexts(invitationTexts)
  const { nav } = usePage()
  const { value = [], error, busy } = useWatch(invitedStreamsProvider)
  const { refresh } = useOperations(invitedStreamsProvider)
  return (
    <>
      {error !== undefined && !busy && !isFailureShown && (
        // In a box of its own, it takes no more than its room from the notifications below.
        <div>
          <ErrorRetry error={error} onRetry={refresh} />
        </div>
      )}
      {value.map(({ id, host, title }) => (
        <NoticeTile
          key={id}
          isNew={false}
          icon={LockKeyhole}
          title={t.invitation}
          more={
            <>
              <UserNameSpan user={host} isLink />
              {dot}
              {title}
            </>
          }
          trailing={<ChevronRight aria-hidden="true" />}
          onClick={() => void nav.push(streamLocation(id))}
        />
      ))}
    </>
  )
}
