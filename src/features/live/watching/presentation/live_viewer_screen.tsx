/*
 * Shows a stream of somebody else, and whatever has to stand in its place while it loads, fails,
 * stops or is over. The outermost component starts the arrivals and the spoken news; below it,
 * `Viewed` watches the room, the viewer and the guest state and picks one screen. A running stream
 * goes to `Stream`, which lays the controls over `Picture`. The parts share their state through
 * providers keyed by the stream's id, so they pass little to each other; only whether the chat is
 * shown is kept in a component.
 */
import { Send } from 'lucide-react'
import { useState } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { KeepScreenOn } from '@/app/widgets/keep_screen_on/keep_screen_on'
import { MessageView } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { PlayMark } from '@/features/media/playback/video_layer'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife, usePage } from '@/platform/navigation/use_page'
import { LiveArrivalBanner } from '../../arrivals/presentation/live_arrival_banner'
import { liveArrivalsProvider } from '../../arrivals/presentation/live_arrivals'
import { LiveChatDock } from '../../chat/presentation/live_chat_dock'
import { ReadAloud } from '../../chat/presentation/read_aloud'
import type { LiveRoomState } from '../../domain/live_room_state'
import { LiveGiftButton } from '../../gifts/presentation/live_gift_button'
import { LiveGiftOverlay } from '../../gifts/presentation/live_gift_overlay'
import { LiveGiftProgress } from '../../gifts/presentation/live_gift_progress'
import { LiveSummaryScreen } from '../../hosting/presentation/live_summary_screen'
import { shareStreamLocation } from '../../live_locations'
import { OrderNews } from '../../order/presentation/order_news'
import { livePlaybackFocusProvider } from '../../presentation/live_playback_focus'
import { liveRoomProvider } from '../../presentation/live_room'
import { liveViewerProvider } from '../../presentation/live_viewer'
import { useNothingAbove, useStreamScreen } from '../../presentation/use_stream_screen'
import styles from '../../presentation/widgets/live_screen.module.css'
import { FlyingReactions } from '../../reactions/presentation/flying_reactions'
import { ReactionButton } from '../../reactions/presentation/reaction_button'
import { AskToJoinButton, OnAirButtons } from '../../stage/presentation/guest_buttons'
import { liveGuestProvider } from '../../stage/presentation/live_guest'
import { LiveStage } from '../../stage/presentation/live_stage'
import { StageCallCard } from '../../stage/presentation/stage_call_card'
import { useLiveVideos } from '../../stage/presentation/use_live_videos'
import { useOneStage } from '../../stage/presentation/use_one_stage'
import { LiveCanvasView } from '../../words/presentation/live_canvas_view'
import { LiveLoss } from './live_loss'
import { LiveTopBar } from './live_top_bar'
import { ViewerNews } from './viewer_news'
import { useWatchedTime } from './watched_time'

const viewerTexts = texts({
  en: {
    stopped: 'Playback stopped',
    retry: 'Try again',
    loading: 'Loading stream…',
    share: 'Share stream',
    waiting: 'Waiting for the host’s video',
    goOn: 'Keep watching',
    turnedOut: 'You were removed from the stream',
    ended: 'Stream ended',
  },
  ru: {
    stopped: 'Просмотр остановлен',
    retry: 'Повторить',
    loading: 'Загрузка трансляции…',
    share: 'Поделиться эфиром',
    waiting: 'Ожидаем видео ведущего',
    goOn: 'Смотреть дальше',
    turnedOut: 'Вас удалили с эфира',
    ended: 'Эфир завершён',
  },
})

/** A stream of somebody else. */
export default function LiveViewerScreen({ id }: { id: string }) {
  // Listens from now on: who comes while the stream opens is shown once it is there, the member among them.
  useOperations(liveArrivalsProvider(id))
  // The news stand beside `Viewed`, not inside its branches, so they stay mounted when it changes
  // from loading to the stream or to its end.
  return (
    <>
      <ViewerNews streamId={id} />
      <Viewed id={id} />
    </>
  )
}

/**
 * All hooks come before the first `return`, as React needs the same ones on each render. The order
 * of the checks below decides between states that can be true together.
 */
function Viewed({ id }: { id: string }) {
  const l10n = useLocalizations()
  const t = l10n.of(viewerTexts)
  const { value: room, error } = useWatch(liveRoomProvider(id))
  const { refresh } = useOperations(liveRoomProvider(id))
  const isStopped = useWatch(liveViewerProvider(id), each => each.phase === 'lost' && each.stopped)
  const viewer = useOperations(liveViewerProvider(id))
  // True from the moment there is a guest state, so also while the guest is still connecting.
  const isSent = useWatch(liveGuestProvider(id), onAir => onAir !== undefined)
  // While the room loads, `room` is undefined and the comparison gives false: the hook is told
  // true only once a room is known to be running.
  const isOn = useOneStage(id, room?.ended === false)
  // Who is on stage stays there, and that keeps the stream itself.
  useStreamScreen({ isOn, isSent }, liveGuestProvider(id), id)
  useNothingAbove(room?.ended === true)
  // Has to be asked before `room.ended`: if both hold, the summary must win, and `TurnedOut` is
  // left for rooms that ended under another status.
  if (room?.stream.status === 'ended') return <LiveSummaryScreen streamId={id} />
  if (room?.ended) return <TurnedOut room={room} />
  // Asked before the room itself, since a stopped viewer may still have a loaded room, and
  // `Stream` would then take the place of this button. Other losses don't end here: with a room,
  // `Stream` stays, `Picture` draws nothing and the dock keeps its `LiveLoss` banner.
  if (isStopped)
    return <Message text={t.stopped} button={<Button onClick={viewer.retry}>{t.retry}</Button>} />
  if (room) return <Stream room={room} />
  if (error === undefined) return <Message text={t.loading} />
  // The room first, then the viewer: if the refresh throws, the viewer isn't retried.
  const again = async () => {
    await refresh()
    await viewer.retry?.()
  }
  return <Message text={userFacingMessage(l10n, error)} button={<Button onClick={again}>{t.retry}</Button>} />
}

function Message(message: Parameters<typeof MessageView>[0]) {
  return (
    <>
      <TopBar />
      <MessageView {...message} />
    </>
  )
}

/** The stream is over for the member, whether or not it goes on for others. */
function TurnedOut({ room }: { room: LiveRoomState }) {
  const t = useTexts(viewerTexts)
  // The chat props are mere fillers: this is drawn only for an ended room, for which the bar
  // leaves out the chat toggle.
  return (
    <div className={styles.screen}>
      <div className={styles.over}>
        <LiveTopBar room={room} isChatShown={false} showChat={() => {}} />
        <p className={styles.turned_out} role="status">
          {room.banned ? t.turnedOut : t.ended}
        </p>
      </div>
    </div>
  )
}

function Stream({ room }: { room: LiveRoomState }) {
  const t = useTexts(viewerTexts)
  const { nav } = usePage()
  // Kept here because the top bar and the dock both need it. It starts as shown again whenever
  // `Stream` is mounted anew, as after a stop and a retry.
  const [isChatShown, showChat] = useState(true)
  const { stream } = room
  // This screen counts as a place where the stream is seen only while its page is the current one.
  useWatchedTime(stream.id, useLife().isCurrent)
  const { mayPlay } = useWatch(livePlaybackFocusProvider(stream.id))
  const chat = { isChatShown, showChat }
  return (
    <div className={styles.screen}>
      <KeepScreenOn />
      <OrderNews streamId={stream.id} />
      {mayPlay && <ReadAloud streamId={stream.id} />}
      <Picture room={room} />
      <div className={styles.shades} />
      <div className={styles.over}>
        <LiveTopBar room={room} {...chat} />
        <LiveGiftProgress streamId={stream.id} isCompact={stream.guests.length > 0} />
        <LiveChatDock
          streamId={stream.id}
          {...chat}
          banner={<LiveLoss streamId={stream.id} />}
          question={isWriting => <StageCallCard streamId={stream.id} isWriting={isWriting} />}
          actions={
            <>
              <AskToJoinButton streamId={stream.id} />
              <IconButton
                icon={Send}
                label={t.share}
                onClick={() => void nav.push(shareStreamLocation(stream.id))}
              />
              <LiveGiftButton streamId={stream.id} hostId={stream.host.id} />
              <ReactionButton streamId={stream.id} />
            </>
          }
          guestActions={isWriting => <OnAirButtons streamId={stream.id} isWriting={isWriting} />}
        />
      </div>
      <LiveArrivalBanner streamId={stream.id} />
      <FlyingReactions streamId={stream.id} />
      <LiveGiftOverlay streamId={stream.id} />
    </div>
  )
}

function Picture({ room: { stream } }: { room: LiveRoomState }) {
  const t = useTexts(viewerTexts)
  const viewing = useWatch(liveViewerProvider(stream.id))
  // Called with undefined outside 'watching' instead of being skipped, and before the return for
  // 'lost', to keep the order of hooks.
  const videos = useLiveVideos(viewing.phase === 'watching' ? viewing.media : undefined)
  if (viewing.phase === 'lost') return null
  // The words join the spinner only in 'watching', when there is media already and just the host's
  // video is awaited.
  const waiting = (
    <div className={styles.waiting} role="status">
      <Spinner size={36} stroke={3} />
      {viewing.phase === 'watching' && t.waiting}
    </div>
  )
  return (
    <>
      <LiveStage hostId={stream.host.id} guests={stream.guests} videos={videos} waiting={waiting} />
      <LiveCanvasView streamId={stream.id} />
      {videos.goOn && (
        <button type="button" className={styles.goOn} aria-label={t.goOn} onClick={videos.goOn}>
          <PlayMark />
        </button>
      )}
    </>
  )
}
