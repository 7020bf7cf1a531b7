/*
 * Draws the bar that lies over a stream for those who watch it: who is on air, the title, the
 * number of viewers, and the buttons for chat, menu and closing. What it shows comes from the
 * `room` handed in; hooks supply the texts, the session's user and the actions. `room.ended` is
 * the main switch: once it is true, the air badge, the chat toggle and the row of pills go, and
 * the menu shrinks to the report. Whether the chat is shown is kept by the caller and only passed
 * through.
 */
import { EllipsisVertical, Eye, MicOff } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useHandler } from '@/core/errors/react'
import { CloseIcon } from '@/core/icons/action_icons'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useReport } from '@/features/moderation/presentation/use_report'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { ProfileFollowButton } from '@/features/people/presentation/profile_follow_button'
import { UserNames } from '@/features/people/presentation/user_names'
import { VerifiedMark } from '@/features/people/presentation/verified_badge'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { LiveChatToggle } from '../../chat/presentation/live_chat_toggle'
import { ReadAloudSwitch } from '../../chat/presentation/read_aloud'
import type { LiveRoomState } from '../../domain/live_room_state'
import { usePeopleSheets } from '../../order/presentation/use_people_sheets'
import { useStaffActions } from '../../order/presentation/use_staff_actions'
import { liveViewerProvider } from '../../presentation/live_viewer'
import { usePipEntries } from '../../presentation/use_stream_screen'
import { LiveAirBadge } from '../../presentation/widgets/live_air_badge'
import { LiveFaces } from '../../presentation/widgets/live_faces'
import { LivePill } from '../../presentation/widgets/live_pill'
import styles from '../../presentation/widgets/live_screen.module.css'
import { useCanvasEntries } from '../../words/presentation/use_canvas_entries'

const barTexts = texts({
  en: {
    with: 'with',
    microphoneOff: "The host's microphone is off",
    participants: 'Live participants',
    viewers: 'Viewers',
    menu: 'More',
    close: 'Close',
    report: 'Report the stream',
  },
  ru: {
    with: 'с',
    microphoneOff: 'Микрофон ведущего выключен',
    participants: 'Участники эфира',
    viewers: 'Зрители',
    menu: 'Ещё',
    close: 'Закрыть',
    report: 'Пожаловаться на эфир',
  },
})

/**
 * `isChatShown` and `showChat` are spread onto `LiveChatToggle` as they come, so the two must keep
 * the names that it takes.
 */
interface LiveTopBarProps {
  room: LiveRoomState
  isChatShown: boolean
  showChat: (isShown: boolean) => void
}

/** Who is on air and how many watch, and what else can be done with a stream. */
export function LiveTopBar({ room, ...chat }: LiveTopBarProps) {
  const l10n = useLocalizations()
  const t = l10n.of(barTexts)
  const { nav, page } = usePage()
  const openProfile = useOpenProfile()
  const openMenu = useMenu(room)
  const isMe = useWatch(sessionUserIdProvider) === room.stream.host.id
  const { stream, microphoneOn } = room
  const { host, guests, title, viewers } = stream
  const { showParticipants, showViewers } = usePeopleSheets(stream.id)
  // Decides what the host's name opens. With one guest on a running stream it is the sheet of
  // participants; with no guests, or once the room has ended, it is the host's profile. The
  // button's tooltip hangs on the same value, so that it promises the sheet only when a click
  // opens it.
  const hasMore = guests.length > 0 && !room.ended
  const open = useHandler(() => (hasMore ? showParticipants() : openProfile(host)))
  // The viewers pill gets a handler only with `canModerateChat`; for others it just shows the
  // number. Its label holds the full count, while the text is shortened.
  return (
    <>
      <div className={styles.bar}>
        <div className={styles.who}>
          <LiveFaces people={[host, ...guests]} size={36} />
          <div className={styles.names}>
            <div>
              <button
                id={page.titleId}
                type="button"
                title={hasMore ? t.participants : undefined}
                onClick={open}
              >
                {host.displayName}
              </button>
              {host.isVerified && <VerifiedMark size={16} />}
              {stream.status === 'live' && !room.ended && <LiveAirBadge as="host" isMe={isMe} />}
            </div>
            <p>
              {guests.length > 0 && (
                <>
                  {t.with} <UserNames users={guests} /> ·{' '}
                </>
              )}
              {title}
            </p>
          </div>
        </div>
        {!room.ended && <LiveChatToggle {...chat} />}
        <IconButton icon={EllipsisVertical} label={t.menu} onClick={openMenu} />
        <IconButton icon={CloseIcon} label={t.close} onClick={() => nav.dismiss(page)} />
      </div>
      {!room.ended && (
        <div className={styles.pills}>
          <LivePill
            icon={Eye}
            label={`${t.viewers}: ${viewers}`}
            text={l10n.formatCompactCount(viewers)}
            opens={room.canModerateChat}
            onClick={room.canModerateChat ? showViewers : undefined}
          />
          {!microphoneOn && <LivePill icon={MicOff} label={t.microphoneOff} />}
          <span className={styles.follow}>{!isMe && <ProfileFollowButton user={host} />}</span>
        </div>
      )}
    </>
  )
}

/**
 * Calls its hooks on every render and returns the function that opens the menu, since hooks can't
 * run inside a click handler.
 */
function useMenu({ stream, ended }: LiveRoomState) {
  const t = useLocalizations().of(barTexts)
  const { showActionSheet } = useDialogs()
  const pip = usePipEntries(liveViewerProvider(stream.id), stream.id)
  const canvas = useCanvasEntries(stream.id)
  const staff = useStaffActions(stream.id)
  // The label comes after the spread, so it wins over a label that the hook's result may bring.
  const report = { ...useReport()({ target: 'liveStream', id: stream.id }), label: t.report }
  return async () => {
    const actions = ended ? [report] : [...pip, ...canvas, report, ...staff]
    // The sheet gives back the picked action without running it; that happens on the next line. If
    // nothing comes back, `?.` skips the call.
    const act = await showActionSheet(t.menu, actions, <ReadAloudSwitch streamId={stream.id} />)
    await act?.()
  }
}
