/*
 * Shows the people of a stream with their role and their time on air. `ParticipantsSheet` watches
 * the room and the list, and decides between the end of the stream, the people, and loading or
 * failure. `ParticipantsView` draws people it is given, one row each, and a row leads to the
 * profile through `open`. The running time sits in a component of its own, below the row.
 */
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { ContentToCome, MessageView } from '@/app/widgets/states/states'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatHoursMinutesSeconds } from '@/core/l10n/time_formats'
import { serviceClockProvider } from '@/core/network/service_clock'
import { useRunningTime } from '@/core/use_running_time'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { ProfileFollowButton } from '@/features/people/presentation/profile_follow_button'
import { UserTile } from '@/features/people/presentation/user_tile'
import { useOperations, useWatch } from '@/platform/container/react'
import { liveRoomProvider } from '../../presentation/live_room'
import { LiveAirBadge } from '../../presentation/widgets/live_air_badge'
import type { LiveParticipant } from '../domain/on_air_list'
import { liveParticipantsProvider } from './live_participants'
import styles from './order.module.css'

/**
 * `host` and `guest` must be named like the roles of a participant, since a row looks its text up
 * with `t[role]`.
 */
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
  // A room that is not loaded yet counts as not ended. The end is checked before the list, so a
  // list that fails afterwards does not hide the message.
  const hasEnded = useWatch(liveRoomProvider(streamId), ({ value }) => value?.ended === true)
  // An error goes before people loaded earlier: the list gives way to the error and its retry,
  // which calls `refresh`.
  const { value: onAir, busy, error } = useWatch(liveParticipantsProvider(streamId))
  const { refresh } = useOperations(liveParticipantsProvider(streamId))
  return (
    <>
      <AppSheetHeader title={t.title} />
      {hasEnded ? (
        <MessageView text={t.ended} />
      ) : onAir && error === undefined ? (
        <ParticipantsView participants={onAir} open={open} />
      ) : (
        <ContentToCome busy={busy} error={error} onRetry={refresh} />
      )}
    </>
  )
}

interface ParticipantsViewProps extends Pick<ParticipantsSheetProps, 'open'> {
  participants: readonly LiveParticipant[]
}

/**
 * Takes the people as a prop instead of watching the list, which lets the gallery draw it with
 * samples.
 */
export function ParticipantsView({ participants, open }: ParticipantsViewProps) {
  const t = useTexts(participantsTexts)
  return (
    <div className={styles.people}>
      <p className={styles.count}>{t.count(participants.length)}</p>
      {participants.map(each => (
        <Participant key={each.user.id} {...each} open={open} />
      ))}
    </div>
  )
}

/**
 * Without `joinedAt` somebody is still preparing: the row then has no badge and says so in place
 * of the time.
 */
function Participant({ user, role, joinedAt, open }: LiveParticipant & Pick<ParticipantsSheetProps, 'open'>) {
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
      <p>{joinedAt ? <AirTime since={joinedAt} /> : t.preparing}</p>
    </UserTile>
  )
}

/**
 * Rendered only once there is a start, so its hooks can count on a date. As the time runs, only
 * this text has to render again, not the row with its button.
 */
function AirTime({ since }: { since: Date }) {
  const t = useTexts(participantsTexts)
  const clock = useWatch(serviceClockProvider)
  // The start is in the service's time, so it goes through the service clock before the time since
  // then is counted on this device.
  return t.onAir(formatHoursMinutesSeconds(useRunningTime(clock.here(since))))
}
