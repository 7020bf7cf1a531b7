import { UsersRound } from 'lucide-react'
import { useEffect, useEffectEvent, useRef } from 'react'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useInterruptions } from '@/core/use_interruptions'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useWatch } from '@/platform/container/react'
import { LivePill } from '../../presentation/widgets/live_pill'
import { liveSeatsProvider } from './live_seats'
import styles from './seats.module.css'
import { SeatsSheet } from './seats_sheet'

const pillTexts = texts({
  en: { guests: 'Guests', asks: (name: string) => `${name} asks to join` },
  ru: { guests: 'Гости', asks: name => `${name} просится в эфир` },
})

/** The host's way to the stage. It tells who wants to come there. */
export function SeatsPill({ streamId }: { streamId: string }) {
  const t = useTexts(pillTexts)
  const { showAppSheet } = useDialogs()
  const { showFeedback } = useUserActions()
  const asks = useWatch(liveSeatsProvider(streamId), ({ value }) => value?.asks)
  const before = useRef<typeof asks>(undefined)
  /** Aborted while the asks are open: a message would lie over the buttons that answer them. */
  const looks = useRef(new AbortController())
  const newest = useRef<UserSummary>(undefined)
  /** The ask that a message tells of, and what ends that: it may be taken back meanwhile. */
  const told = useRef<{ readonly userId: string; readonly over: AbortController }>(undefined)
  const tell = useEffectEvent(() => {
    const user = newest.current
    newest.current = undefined
    if (!user || !asks?.some(({ id }) => id === user.id)) return undefined
    const over = new AbortController()
    told.current = { userId: user.id, over }
    const seen = AbortSignal.any([looks.current.signal, over.signal])
    return showFeedback(t.asks(user.displayName), undefined, seen).then(() => true)
  })
  // Viewers who ask and ask would else keep a message over the buttons below it.
  const interruptions = useInterruptions()
  useEffect(() => {
    const known = before.current
    before.current = asks
    if (!asks?.some(({ id }) => id === told.current?.userId)) told.current?.over.abort()
    if (!known) return
    newest.current = asks?.findLast(({ id }) => !known.some(each => each.id === id)) ?? newest.current
    void interruptions.inTurn('ask', () => tell())
  }, [asks, interruptions])
  const count = asks?.length ?? 0
  const open = async () => {
    looks.current.abort()
    await showAppSheet(() => <SeatsSheet streamId={streamId} />, { isTall: true })
    looks.current = new AbortController()
  }
  return (
    <span className={styles.pill} data-count={count || undefined}>
      <LivePill icon={UsersRound} label={count ? `${t.guests}: ${count}` : t.guests} onClick={open} />
    </span>
  )
}
