/*
 * Chooses what a host sees once their broadcast has stopped. The checks go from the most final to
 * the least: a confirmed end shows the summary, a pending one the wait, a failed one a retry. What
 * remains is a broadcast that stopped for some reason, with an offer to go on or to move the
 * stream here if `offersRestart` allows it. The order matters, because the later branches assume
 * that no end is being told to the service.
 */
import { VideoOff } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { ApiException } from '@/core/network/api_exception'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { after } from '@/platform/time/timers'
import { liveStreamProvider } from '../../presentation/live_room'
import { type LiveHostState, offersRestart } from '../domain/live_host_state'
import styles from './live_host.module.css'
import { LiveSummaryView } from './live_summary_view'

const endedTexts = texts({
  en: {
    preparing: 'Preparing the summary…',
    waitsForLine: "The stream will end as soon as you are back online. You don't have to wait here.",
    retry: 'Retry',
    ended: 'Stream ended',
    waits: 'The stream waits for you a few more minutes',
    peak: (n: number) => `Peak viewers: ${n}`,
    done: 'Done',
    move: 'Move the stream here',
    moveQuestion: 'Move the stream to this phone? It stops on the other one',
    goOn: 'Go on with the stream',
  },
  ru: {
    preparing: 'Подводим итоги…',
    waitsForLine: 'Эфир завершится, как только появится связь. Ждать здесь не нужно.',
    retry: 'Повторить',
    ended: 'Эфир завершён',
    waits: 'Эфир ждёт вас ещё несколько минут',
    peak: n => `Зрителей максимум: ${n}`,
    done: 'Готово',
    move: 'Перенести эфир сюда',
    moveQuestion: 'Перенести эфир на этот телефон? На другом он остановится',
    goOn: 'Продолжить эфир',
  },
})

/** In milliseconds: after that, the host reads that the end waits for the line, and may leave. */
const patience = 3_000

/**
 * `end` is asked for again after a failed end; `restart` goes on with the stream, or moves it to
 * this phone.
 */
interface EndedProps {
  state: LiveHostState
  end: () => Promise<void>
  restart: () => void
}

/** Why a broadcast is over, and whether it can go on. */
export function Ended({ state, end, restart }: EndedProps) {
  const l10n = useLocalizations()
  const t = l10n.of(endedTexts)
  const { nav, page } = usePage()
  const { showConfirmDialog } = useDialogs()
  const { endProgress, endedBy, streamId } = state
  const stream = useWatch(liveStreamProvider(streamId))
  // A stream that was never on air begins anew. The room may have been read before its stream began.
  const wasOnAir = endProgress !== 'none' || stream?.startedAt !== undefined
  // The service may say that the stream is over although this host never ended it, so
  // `endProgress` can still be `none` here. A start time is then the proof that it was on air and
  // has something to sum up.
  const isOver = stream?.status === 'ended' && wasOnAir
  // The summary is read by stream id. A confirmed end without one falls through to the plain
  // message at the bottom.
  if (streamId !== undefined && (endProgress === 'confirmed' || isOver))
    return (
      <div className={styles.over}>
        <LiveSummaryView streamId={streamId} />
      </div>
    )
  const leave = () => nav.close(page)
  // A component of its own, so that its clock starts when the end becomes pending and not when the
  // broadcast stopped.
  if (endProgress === 'pending') return <Ending leave={leave} />
  if (endProgress === 'failed')
    return (
      <div className={styles.ended}>
        <p>{t.preparing}</p>
        <Button onClick={end}>{t.retry}</Button>
      </div>
    )
  const canGoOn = offersRestart(state)
  // Narrower than `canGoOn`: the stream can go on, but another phone is sending it. `instanceof`
  // comes before `code`, which other errors need not have.
  const isElsewhere = canGoOn && endedBy instanceof ApiException && endedBy.code === 'live_elsewhere'
  // Asked first, because a restart from here takes the stream away from the phone that is sending
  // it. A refusal leaves everything as it is.
  const move = async () => {
    if (await showConfirmDialog({ title: t.moveQuestion, confirm: t.move, destructive: true })) restart()
  }
  // Only one button is filled. With "Go on" on offer, that is the one and this is plain text;
  // without it, or when the stream is elsewhere, leaving is the main choice.
  const done = (
    <Button kind={canGoOn && !isElsewhere ? 'text' : 'filled'} onClick={leave}>
      {t.done}
    </Button>
  )
  return (
    <div className={styles.ended}>
      <VideoOff size={48} color="var(--accent)" aria-hidden="true" />
      <h1>{endedBy ? userFacingMessage(l10n, endedBy) : t.ended}</h1>
      {canGoOn && !isElsewhere && stream?.status === 'live' && <p>{t.waits}</p>}
      {!canGoOn && stream && <p>{t.peak(stream.peakViewers)}</p>}
      {canGoOn && !isElsewhere && <Button onClick={restart}>{t.goOn}</Button>}
      {done}
      {isElsewhere && (
        <Button kind="text" onClick={move}>
          {t.move}
        </Button>
      )}
    </div>
  )
}

/** The outbox tells the service of the end, also later: nobody has to wait for it. */
function Ending({ leave }: { leave: () => void }) {
  const t = useTexts(endedTexts)
  const [takesLong, setTakesLong] = useState(false)
  // The empty list starts the wait once per mount. What `after` returns becomes the effect's
  // cleanup. The wait changes only what is shown; it neither ends nor repeats the request.
  useEffect(() => after(patience, () => setTakesLong(true)), [])
  return (
    <div className={styles.ended}>
      <p>{t.preparing}</p>
      <Spinner size={32} stroke={3} />
      {takesLong && (
        <>
          <p role="status">{t.waitsForLine}</p>
          <Button onClick={leave}>{t.done}</Button>
        </>
      )}
    </div>
  )
}
