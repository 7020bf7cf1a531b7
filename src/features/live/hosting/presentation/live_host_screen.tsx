import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { KeepScreenOn } from '@/app/widgets/keep_screen_on/keep_screen_on'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useUserActions } from '@/core/errors/react'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { useGuard, useLife, usePage } from '@/platform/navigation/use_page'
import { voiceProvider } from '@/platform/sound/voice'
import { wait } from '@/platform/time/timers'
import { LiveArrivalBanner } from '../../arrivals/presentation/live_arrival_banner'
import { LiveGiftOverlay } from '../../gifts/presentation/live_gift_overlay'
import { endQuestions } from '../../presentation/end_questions'
import { liveGuestsProvider } from '../../presentation/live_room'
import { useNothingAbove, useStreamScreen } from '../../presentation/use_stream_screen'
import styles from '../../presentation/widgets/live_screen.module.css'
import { FlyingReactions } from '../../reactions/presentation/flying_reactions'
import { GuestActions } from '../../stage/presentation/guest_actions'
import { GuestNews } from '../../stage/presentation/guest_news'
import { LiveStage } from '../../stage/presentation/live_stage'
import { useLiveVideos } from '../../stage/presentation/use_live_videos'
import { LiveCanvasView } from '../../words/presentation/live_canvas_view'
import { Broadcast } from './broadcast'
import { Ended } from './ended'
import { liveHostProvider } from './live_host'
import { SetUp } from './set_up'
import { streamPlanProvider, useOpenStream } from './stream_plan'

const hostTexts = texts({
  en: {
    title: 'Your stream',
    onAir: 'You are on air',
    over: 'Stream ended',
  },
  ru: {
    title: 'Ваш эфир',
    onAir: 'Вы в эфире',
    over: 'Эфир завершён',
  },
})

/** In milliseconds: how long a host who leaves the screen waits for the end of the stream. */
const patience = 2_000

/** The member's own stream: before, on air and after. The picture keeps its place through all of it. */
export default function LiveHostScreen() {
  const l10n = useLocalizations()
  const t = l10n.of(hostTexts)
  const { host: question } = l10n.of(endQuestions)
  const { showConfirmDialog } = useDialogs()
  const { runUserAction } = useUserActions()
  const { page } = usePage()
  const scope = useScope()
  const state = useWatch(liveHostProvider)
  const host = useOperations(liveHostProvider)
  const plan = useWatch(streamPlanProvider)
  const { title, visibility } = plan
  const { change: changePlan } = useOperations(streamPlanProvider)
  /** The stream is to go on as soon as there is a picture again. */
  const [isAwaited, setAwaited] = useState(false)
  const { phase, media, streamId, endedBy } = state
  // Made here already: an iPhone lets the voice read aloud only from the next touch on, which starts the stream.
  useWatch(voiceProvider)
  const isOnAir = phase === 'live' || phase === 'reconnecting'
  useStreamScreen({ isOn: isOnAir, isSent: isOnAir || phase === 'starting' }, liveHostProvider)
  useNothingAbove(phase === 'ended')
  const isInFront = useWatch(appForegroundProvider)
  const isSeen = useLife().isPainted && isInFront
  const { look } = host
  const attempt = useRef<object>(undefined)
  useEffect(() => {
    look(isSeen)
    // Whoever goes away before the stream begins must not find themself on air when they come back.
    if (!isSeen) setAwaited(false)
    return () => {
      look(false)
      attempt.current = undefined
    }
  }, [look, isSeen])

  /** May take a while: the service is asked first whether an earlier stream is still open. */
  const [isBeginning, setBeginning] = useState(false)
  // What hosts read at the tap is what begins: from then on nothing of it changes.
  const isAskedFor = isBeginning || isAwaited
  const mayBegin = useOpenStream(!isAskedFor && (phase === 'opening' || phase === 'preview'))
  const begin = async (how?: { isAgain: boolean }) => {
    const thisOne = {}
    attempt.current = thisOne
    setBeginning(true)
    try {
      if ((await mayBegin(visibility, how)) && attempt.current === thisOne)
        await host.goLive(title, visibility)
    } finally {
      setBeginning(false)
    }
  }
  const goOn = useEffectEvent(() => {
    setAwaited(false)
    void runUserAction(() => begin({ isAgain: true }))
  })
  useEffect(() => {
    if (isAwaited && phase === 'preview') goOn()
  }, [isAwaited, phase])

  /** Gives whether the stream has ended. If that takes longer, the page says so, and may be left meanwhile. */
  const end = async () => {
    if (!(await showConfirmDialog(question))) return false
    return Promise.race([runUserAction(() => host.end()), wait(patience).then(() => false)])
  }
  useGuard(isOnAir ? end : undefined)

  return (
    <div className={styles.screen}>
      <KeepScreenOn />
      <span id={page.titleId} hidden>
        {t.title}
      </span>
      <Spoken isNews>
        {isOnAir
          ? t.onAir
          : phase === 'ended' && streamId && (endedBy ? userFacingMessage(l10n, endedBy) : t.over)}
      </Spoken>
      <OwnPicture media={media} streamId={isOnAir ? streamId : undefined} isOver={phase === 'ended'} />
      {isOnAir && streamId && <LiveCanvasView streamId={streamId} />}
      {phase !== 'ended' && <div className={styles.shades} />}
      <div className={styles.over}>
        {isOnAir && streamId ? (
          <Broadcast state={state} streamId={streamId} end={end} host={host} />
        ) : phase === 'ended' ? (
          <Ended
            state={state}
            end={() => host.end()}
            restart={() => {
              setAwaited(true)
              scope.invalidate(liveHostProvider)
            }}
          />
        ) : (
          <SetUp
            {...{ phase, plan, changePlan }}
            isStarting={isAskedFor || phase === 'starting'}
            flipCamera={host.flipCamera}
            start={() => begin()}
          />
        )}
      </div>
      {isOnAir && streamId && <GuestNews streamId={streamId} />}
      {isOnAir && streamId && <LiveArrivalBanner streamId={streamId} />}
      {isOnAir && streamId && <FlyingReactions streamId={streamId} isHost />}
      {isOnAir && streamId && <LiveGiftOverlay streamId={streamId} />}
    </div>
  )
}

interface OwnPictureProps {
  media: Parameters<typeof useLiveVideos>[0]
  /** Undefined while others can't see the stream. */
  streamId: string | undefined
  isOver: boolean
}

function OwnPicture({ media, streamId, isOver }: OwnPictureProps) {
  const videos = useLiveVideos(media)
  const myId = useWatch(sessionUserIdProvider) ?? ''
  const guests = useWatch(liveGuestsProvider(streamId))
  const waiting = isOver ? null : <Spinner size={36} stroke={3} />
  const guestActions =
    streamId && ((guest: UserSummary) => <GuestActions streamId={streamId} guest={guest} />)
  return <LiveStage hostId={myId} {...{ guests, videos, waiting }} guestActions={guestActions || undefined} />
}
