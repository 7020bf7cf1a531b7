/*
 * Shows the sheet with everybody who gave in a stream, the member's own place below, and for the
 * host the time of a queued announcement above. Three providers feed it: the paged list, the
 * leaders, which also carry the own place, and the progress with its milestone. The note on the
 * announcement goes by itself when its time has come, through a timer that draws the sheet again.
 * `giverLabel` is shared with the faces in the progress row, so both word a giver alike.
 */
import { useCallback, useEffect, useReducer } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { useHandler } from '@/core/errors/react'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatHourMinute } from '@/core/l10n/time_formats'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { useOperations, useWatch } from '@/platform/container/react'
import { after } from '@/platform/time/timers'
import type { GiftGiver } from '../domain/gift_delivery'
import { goalTexts } from './gift_goal'
import styles from './gifts.module.css'
import {
  giftClockProvider,
  liveGiftLeadersProvider,
  liveGiftsProvider,
  liveGiversProvider,
} from './live_gifts'

const rankingTexts = texts({
  en: {
    title: 'Top gifters',
    queued: (time: string) => `Global push queued until ${time}`,
    none: 'No gifts yet',
    own: (place: number, points: string) => `Your place — ${place} · ${points}`,
    toMoveUp: (n: number) => `${n} points to move up`,
  },
  ru: {
    title: 'Топ дарителей',
    queued: time => `Глобальный пуш в очереди до ${time}`,
    none: 'Пока никто не отправил подарок',
    own: (place, points) => `Ваше место\u00a0— ${place} · ${points}`,
    toMoveUp: n => `До места выше\u00a0— ${n} очков`,
  },
})

/**
 * `index` counts from 0. The points come as text, because the progress row passes a formatted
 * count and the list the plain number.
 */
export const giverLabel = (l10n: AppLocalizations, index: number, { user }: GiftGiver, points: string) =>
  `#${index + 1} ${user.displayName} · ${l10n.of(goalTexts).points(points)}`

interface RankingSheetProps {
  streamId: string
  isHost: boolean
}

/** Who has given most in a stream. */
export function RankingSheet({ streamId, isHost }: RankingSheetProps) {
  const l10n = useLocalizations()
  const t = l10n.of(rankingTexts)
  const clock = useWatch(giftClockProvider)
  // The number itself is not used; raising it only makes the sheet render again.
  const [, redraw] = useReducer(times => times + 1, 0)
  const givers = useWatch(liveGiversProvider(streamId))
  const own = useWatch(liveGiftLeadersProvider(streamId), ({ value }) => value?.own)
  const announceAt = useWatch(
    liveGiftsProvider(streamId),
    ({ value }) => value?.progress?.milestone?.announceAt,
  )
  // Stays the same function while the stream does, so a redraw by the timer doesn't hand the list
  // a new one.
  const row = useCallback((giver: GiftGiver) => <Giver streamId={streamId} giver={giver} />, [streamId])
  // The time left, in milliseconds, by the gift clock and not the phone's. Added to the phone's
  // time, it gives the hour to show: with two minutes left, a phone at 12:01 says 12:03. For
  // viewers it is 0, and they get no note.
  const queuedFor = isHost && announceAt ? announceAt.getTime() - clock.now : 0
  // Without a dependency list this runs after each render, so the timer is set anew with the time
  // that is then left. When it fires, `queuedFor` is worked out again.
  useEffect(() => (queuedFor > 0 ? after(queuedFor, redraw) : undefined))
  // Left out if there are no points to gain on a next place, be it undefined or 0.
  const moveUp = own?.nextPoints ? ` · ${t.toMoveUp(own.nextPoints)}` : ''
  return (
    <>
      <AppSheetHeader title={t.title} />
      {queuedFor > 0 && (
        <p className={styles.note}>{t.queued(formatHourMinute(new Date(Date.now() + queuedFor)))}</p>
      )}
      <div className={styles.givers}>
        <PagedView
          state={givers}
          controller={useOperations(liveGiversProvider(streamId))}
          row={row}
          empty={<EmptyHint text={t.none} />}
        />
      </div>
      {own && (
        <p className={styles.note}>
          {t.own(own.place, l10n.of(goalTexts).points(own.points))}
          {moveUp}
        </p>
      )}
    </>
  )
}

function Giver({ streamId, giver }: { streamId: string; giver: GiftGiver }) {
  const l10n = useLocalizations()
  // A row gets only its giver, so it looks up its place in the list: the third has index 2 and
  // reads #3. The search is by identity, so it needs the very object that the list holds.
  const index = useWatch(liveGiversProvider(streamId), ({ value }) => value?.items.indexOf(giver) ?? 0)
  const openProfile = useOpenProfile()
  const open = useHandler(() => openProfile(giver.user))
  return (
    <button type="button" className={styles.giver} onClick={open}>
      <UserAvatar user={giver.user} size={27} />
      <span>{giverLabel(l10n, index, giver, `${giver.points}`)}</span>
    </button>
  )
}
