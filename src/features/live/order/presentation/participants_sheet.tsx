import { useEffect, useReducer } from 'react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { ContentToCome, MessageView } from '@/app/widgets/states/states'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatHoursMinutesSeconds } from '@/core/l10n/time_formats'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { ProfileFollowButton } from '@/features/people/presentation/profile_follow_button'
import { UserTile } from '@/features/people/presentation/user_tile'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { after } from '@/platform/time/timers'
import { liveRoomProvider } from '../../presentation/live_room'
import { LiveAirBadge } from '../../presentation/widgets/live_air_badge'
import type { LiveParticipant } from '../domain/on_air_list'
import { liveParticipantsProvider } from './live_participants'
import styles from './order.module.css'

export const participantsTexts = texts({
  en: {
    title: 'Live participants',
    ended: 'Stream ended',
    count: (n: number) => `On air: ${n}`,
    host: 'Host',
    guest: 'Guest',
    preparing: 'Preparing to go live',
    onAir: (time: string) => `On air for ${time}`,
  },
  ru: {
    title: 'Участники эфира',
    ended: 'Эфир завершён',
    count: n => `В эфире: ${n}`,
    host: 'Ведущий',
    guest: 'Гость',
    preparing: 'Готовится к эфиру',
    onAir: time => `В эфире ${time}`,
  },
})

interface ParticipantsSheetProps {
  streamId: string
  /** Closes the sheet, and opens the profile of this member. */
  open: (user: UserSummary) => void
}

/** Who is on air, and for how long. */
export function ParticipantsSheet({ streamId, open }: ParticipantsSheetProps) {
  const t = useTexts(participantsTexts)
  const hasEnded = useWatch(liveRoomProvider(streamId), ({ value }) => value?.ended === true)
  const { value: onAir, busy, error } = useWatch(liveParticipantsProvider(streamId))
  const { refresh } = useOperations(liveParticipantsProvider(streamId))
  return (
    <>
      <AppSheetHeader title={t.title} />
      {hasEnded ? (
        <MessageView text={t.ended} />
      ) : onAir && error === undefined ? (
        <ParticipantsView {...onAir} open={open} />
      ) : (
        <ContentToCome busy={busy} error={error} onRetry={refresh} />
      )}
    </>
  )
}

interface ParticipantsViewProps extends Pick<ParticipantProps, 'now' | 'open'> {
  participants: readonly LiveParticipant[]
}

export function ParticipantsView({ participants, ...props }: ParticipantsViewProps) {
  const t = useTexts(participantsTexts)
  return (
    <div className={styles.people}>
      <p className={styles.count}>{t.count(participants.length)}</p>
      {participants.map(each => (
        <Participant key={each.user.id} {...each} {...props} />
      ))}
    </div>
  )
}

interface ParticipantProps extends LiveParticipant {
  now: () => number
  open: (user: UserSummary) => void
}

function Participant({ user, role, joinedAt, now, open }: ParticipantProps) {
  const t = useTexts(participantsTexts)
  const isMe = useWatch(sessionUserIdProvider) === user.id
  return (
    <UserTile
      user={user}
      mark={joinedAt && <LiveAirBadge as={role} isMe={isMe} />}
      trailing={<ProfileFollowButton user={user} />}
      trailingVaries
      onClick={() => open(user)}
    >
      <p>{t[role]}</p>
      <p>{joinedAt ? <AirTime since={joinedAt} now={now} /> : t.preparing}</p>
    </UserTile>
  )
}

function AirTime({ since, now }: { since: Date; now: () => number }) {
  const t = useTexts(participantsTexts)
  const { isPainted } = useLife()
  const [, redraw] = useReducer(draws => draws + 1, 0)
  const length = now() - since.getTime()
  // Every drawing waits for the next second.
  useEffect(() => (isPainted ? after(1_000 - (length % 1_000), redraw) : undefined))
  return t.onAir(formatHoursMinutesSeconds(length))
}
