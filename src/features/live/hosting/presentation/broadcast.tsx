/*
 * Shows the controls of a host who is on air, or whose line is being mended, over the parts that
 * other features bring: chat, gifts, order, seats and reactions. The phase and the microphone come
 * in as `state`, while viewers, guests, visibility and the end of the room are watched by
 * `streamId`. Taps go to `host`, or to `end` for the red pill. When the room itself reports its
 * end, an effect calls `confirmEnd` without a tap. The menu is put together at each opening, from
 * the phase of that render.
 */
import { EllipsisVertical, Eye, Mic, MicOff, Send, SwitchCamera, UserRoundPlus, Users } from 'lucide-react'
import { useEffect, useState } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { LiveChatDock } from '../../chat/presentation/live_chat_dock'
import { LiveChatToggle } from '../../chat/presentation/live_chat_toggle'
import { ReadAloud, ReadAloudSwitch } from '../../chat/presentation/read_aloud'
import { LiveGiftProgress } from '../../gifts/presentation/live_gift_progress'
import { shareStreamLocation } from '../../live_locations'
import { OrderNews } from '../../order/presentation/order_news'
import { usePeopleSheets } from '../../order/presentation/use_people_sheets'
import { liveGuestsProvider, liveRoomProvider, liveStreamProvider } from '../../presentation/live_room'
import { usePipEntries } from '../../presentation/use_stream_screen'
import { LiveAirBadge } from '../../presentation/widgets/live_air_badge'
import { LivePill } from '../../presentation/widgets/live_pill'
import styles from '../../presentation/widgets/live_screen.module.css'
import { ReactionButton } from '../../reactions/presentation/reaction_button'
import { SeatsPill } from '../../stage/presentation/seats_pill'
import { useCanvasEntries } from '../../words/presentation/use_canvas_entries'
import type { LiveHostState } from '../domain/live_host_state'
import { AudienceInviteSheet } from './audience_invite_sheet'
import { type LiveHost, liveHostProvider } from './live_host'

const broadcastTexts = texts({
  en: {
    end: 'End',
    menu: 'More',
    reconnecting: 'Reconnecting…',
    micOff: 'Turn off the mic',
    micOn: 'Turn on the mic',
    flip: 'Flip camera',
    share: 'Share stream',
    invite: 'Invite viewers',
    // The number includes the host, who isn't among the guests: two guests read "On air: 3".
    // Without guests the pill isn't shown.
    onAir: (n: number) => `On air: ${n}`,
    participants: 'Live participants',
    viewers: 'Viewers',
  },
  ru: {
    end: 'Завершить',
    menu: 'Ещё',
    reconnecting: 'Переподключение…',
    micOff: 'Выключить микрофон',
    micOn: 'Включить микрофон',
    flip: 'Сменить камеру',
    share: 'Поделиться эфиром',
    invite: 'Пригласить зрителей',
    onAir: n => `В эфире: ${n}`,
    participants: 'Участники эфира',
    viewers: 'Зрители',
  },
})

/**
 * `host` is narrowed to the methods used here. They are called or handed on without their object,
 * so they have to work without a `this` from the caller.
 */
interface BroadcastProps {
  state: LiveHostState
  streamId: string
  host: Pick<LiveHost, 'toggleMicrophone' | 'flipCamera' | 'confirmEnd'>
  /** Ends the stream, after a question. */
  end: () => Promise<unknown>
}

/** What a host needs while others watch. */
export function Broadcast({ state: { phase, microphoneOn }, streamId, host, end }: BroadcastProps) {
  const t = useTexts(broadcastTexts)
  const { nav } = usePage()
  const { showActionSheet, showAppSheet } = useDialogs()
  // Reads 0 until the room has been loaded.
  const viewers = useWatch(liveRoomProvider(streamId), ({ value }) => value?.stream.viewers) ?? 0
  // A room that isn't loaded yet counts as not ended, so the effect below doesn't run `confirmEnd`
  // too early.
  const hasEnded = useWatch(liveRoomProvider(streamId), ({ value }) => value?.ended === true)
  const isPrivate = useWatch(liveStreamProvider(streamId), each => each?.visibility === 'inviteOnly')
  const guests = useWatch(liveGuestsProvider(streamId))
  const { showParticipants, showViewers } = usePeopleSheets(streamId)
  // Kept here because two places change it: the toggle among the pills and the chat dock at the
  // bottom.
  const [isChatShown, showChat] = useState(true)
  // Taken out of `host` so that the effect depends on the function alone and not on the identity
  // of the whole object.
  const { confirmEnd } = host
  // Runs when the room turns to ended, and also at once if it had already ended when this was
  // mounted. A new `confirmEnd` function would run it again, so its identity should stay the same
  // between renders.
  useEffect(() => {
    if (hasEnded) void confirmEnd()
  }, [hasEnded, confirmEnd])
  const pip = usePipEntries(liveHostProvider)
  const canvas = useCanvasEntries(streamId)
  const isReconnecting = phase === 'reconnecting'
  const openMenu = async () => {
    // The value of an entry is a function, not an action already begun: it runs only after the
    // menu has given it back.
    const share = { icon: Send, label: t.share, value: () => void nav.push(shareStreamLocation(streamId)) }
    const show = () => void showAppSheet(() => <AudienceInviteSheet streamId={streamId} />, { isTall: true })
    const invite = { icon: UserRoundPlus, label: t.invite, value: show }
    // Only a stream by invitation offers to invite viewers; others are found without it. Sharing
    // comes first, then what the canvas adds.
    const online = [share, ...canvas, ...(isPrivate ? [invite] : [])]
    // Picture in picture works without a line, the others don't.
    const actions = [...pip, ...online.map(each => ({ ...each, disabled: isReconnecting }))]
    // Left out while reconnecting, where the entries that need the line are still listed but
    // disabled.
    const aloud = isReconnecting ? undefined : <ReadAloudSwitch streamId={streamId} />
    const act = await showActionSheet(t.menu, actions, aloud)
    // Nothing happens when the menu is closed without a choice.
    act?.()
  }
  return (
    <>
      <OrderNews streamId={streamId} />
      <ReadAloud streamId={streamId} />
      <div className={styles.pills}>
        {!isReconnecting && <LiveAirBadge as="host" isMe />}
        <LivePill
          icon={Eye}
          label={`${t.viewers}: ${viewers}`}
          text={`${viewers}`}
          opens
          onClick={showViewers}
        />
        <SeatsPill streamId={streamId} />
        <span className={styles.end}>
          <LivePill tone="red" label={t.end} text={t.end} onClick={end} />
          <LiveChatToggle isChatShown={isChatShown} showChat={showChat} />
          <IconButton icon={EllipsisVertical} label={t.menu} onClick={openMenu} />
        </span>
        {guests.length > 0 && (
          <span className={styles.row}>
            <LivePill
              icon={Users}
              label={t.participants}
              text={t.onAir(guests.length + 1)}
              opens
              onClick={showParticipants}
            />
          </span>
        )}
      </div>
      <LiveGiftProgress streamId={streamId} isHost isCompact={guests.length > 0} />
      {isReconnecting && (
        <p className={styles.loss} role="status">
          {t.reconnecting}
        </p>
      )}
      <LiveChatDock
        streamId={streamId}
        isChatShown={isChatShown}
        showChat={showChat}
        actions={
          <>
            <IconButton
              icon={microphoneOn ? Mic : MicOff}
              label={microphoneOn ? t.micOff : t.micOn}
              onClick={host.toggleMicrophone}
            />
            <IconButton icon={SwitchCamera} label={t.flip} onClick={host.flipCamera} />
            <ReactionButton streamId={streamId} />
          </>
        }
      />
    </>
  )
}
