/*
 * Shows how a stream went, or why that can't be shown yet. LiveSummaryView watches the provider of
 * the stream and chooses between an error, a waiting message and the summary. Summary lays out
 * people, figures and buttons according to which parts of the data are there, and Figures formats
 * the numbers. Nothing is stored here: the retry buttons call the provider's own refresh, and its
 * new state comes back through the watch.
 */
import { Users, VideoOff } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { ErrorRetry, MessageView } from '@/app/widgets/states/states'
import { countedTexts } from '@/core/l10n/counted_texts'
import { dot } from '@/core/l10n/dot'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatHoursMinutesSeconds } from '@/core/l10n/time_formats'
import { ProfileFollowButton } from '@/features/people/presentation/profile_follow_button'
import { UserTile } from '@/features/people/presentation/user_tile'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { liveLocation } from '../../live_locations'
import type { LiveMetrics, LiveSummary } from '../domain/stream_summary'
import { liveSummaryProvider } from './live_summary'
import styles from './live_summary.module.css'
import { LiveVisitors, visitorsTexts } from './live_visitors'

const summaryTexts = texts({
  en: {
    preparing: 'Preparing the summary…',
    live: 'This stream is still live',
    ended: 'Stream ended',
    host: 'Host',
    none: 'Statistics were not collected for this stream',
    retry: 'Retry',
    unique: 'Unique viewers',
    peak: 'Peak viewers',
    reactions: 'Reactions',
    duration: 'Duration',
    messages: 'Chat messages',
    gifts: 'Gifts',
    unknown: 'Unavailable',
    incomplete: 'Complete viewing data is unavailable',
    mostActive: 'Most active viewers',
    guests: 'On-air guests',
    back: 'Back to live streams',
  },
  ru: {
    preparing: 'Подводим итоги…',
    live: 'Эфир ещё продолжается',
    ended: 'Эфир завершён',
    host: 'Ведущий',
    none: 'Статистика этого эфира не собиралась',
    retry: 'Повторить',
    unique: 'Уникальные зрители',
    peak: 'Максимум одновременно',
    reactions: 'Реакции',
    duration: 'Длительность',
    messages: 'Сообщения',
    gifts: 'Подарки',
    unknown: 'Нет данных',
    incomplete: 'Полных данных о просмотрах нет',
    mostActive: 'Самые активные зрители',
    guests: 'Участвовали в эфире',
    back: 'К эфирам',
  },
})

/** How a stream went: for its host, and for whoever comes too late. */
export function LiveSummaryView({ streamId }: { streamId: string }) {
  const t = useTexts(summaryTexts)
  const { value, error, busy } = useWatch(liveSummaryProvider(streamId))
  const { refresh } = useOperations(liveSummaryProvider(streamId))
  // An error takes the screen only while there is no value, so a failed refresh leaves a summary
  // that was already loaded in place. During a retry `busy` is true, and the waiting message below
  // replaces the error.
  if (!value && error !== undefined && !busy)
    return <ErrorRetry error={error} onRetry={refresh} notFoundText={t.ended} />
  if (!value) return <MessageView icon={VideoOff} text={t.preparing} />
  return <Summary streamId={streamId} summary={value} refresh={refresh} />
}

interface SummaryProps {
  streamId: string
  summary: LiveSummary
  /**
   * The refresh of the provider that the summary came from, offered as a button while the status
   * is 'live'.
   */
  refresh: () => Promise<void>
}

/**
 * Takes the loaded summary by props and doesn't watch its provider, so the caller has to render it
 * again when the data changes.
 */
export function Summary({ streamId, summary, refresh }: SummaryProps) {
  const l10n = useLocalizations()
  const t = l10n.of(summaryTexts)
  // Renamed because `guests` is also the list of people taken from the summary below.
  const { viewers, guests: allGuests } = l10n.of(visitorsTexts)
  const { reactions } = l10n.of(countedTexts)
  const { nav } = usePage()
  const { showAppSheet } = useDialogs()
  // `metrics` may be missing. The figures, the note on incomplete data and the button for all
  // viewers each depend on it.
  const { host, title, startedAt, status, metrics, topViewers, guests } = summary
  // Returns a click handler instead of opening at once: `open(true)` is for those on stage,
  // `open(false)` for those who watched. The parameter hides the list of the same name. The
  // sheet's result isn't awaited.
  const open = (guests: boolean) => () =>
    void showAppSheet(() => <LiveVisitors streamId={streamId} guests={guests} />, { isTall: true })
  // The parts are independent of each other. The button for all guests sits inside the guests'
  // section, so `hasMoreGuests` has no effect when that list is empty. The one for viewers needs
  // both `canSeeViewers` and metrics. In a viewer's subtitle an undefined `watchedMs` becomes
  // false and is filtered out before joining, so no separator is left dangling after the
  // reactions.
  return (
    <div className={styles.summary}>
      <h2>{status === 'live' ? t.live : t.ended}</h2>
      <div className={styles.people}>
        <UserTile
          user={host}
          subtitle={t.host}
          trailing={<ProfileFollowButton user={host} />}
          trailingVaries
        />
      </div>
      {title !== '' && <strong>{title}</strong>}
      {startedAt && <p>{l10n.formatDateTime(startedAt)}</p>}
      {status === 'unavailable' && <p>{t.none}</p>}
      {status === 'live' && (
        <Button kind="text" onClick={refresh}>
          {t.retry}
        </Button>
      )}
      {metrics && <Figures metrics={metrics} />}
      {metrics && !summary.viewersComplete && <p>{t.incomplete}</p>}
      {topViewers.length > 0 && (
        <section className={styles.people}>
          <h3>{t.mostActive}</h3>
          {topViewers.map(({ user, reactions: n, watchedMs }) => (
            <UserTile
              key={user.id}
              user={user}
              subtitle={[reactions(n), watchedMs !== undefined && formatHoursMinutesSeconds(watchedMs)]
                .filter(Boolean)
                .join(dot)}
            />
          ))}
        </section>
      )}
      {guests.length > 0 && (
        <section className={styles.people}>
          <h3>{t.guests}</h3>
          {guests.map(user => (
            <UserTile key={user.id} user={user} />
          ))}
          {summary.hasMoreGuests && (
            <Button kind="text" onClick={open(true)}>
              {allGuests}
            </Button>
          )}
        </section>
      )}
      {summary.canSeeViewers && metrics && (
        <Button kind="text" icon={<Users size={20} aria-hidden="true" />} onClick={open(false)}>
          {viewers}
        </Button>
      )}
      <Button onClick={() => nav.go(liveLocation())}>{t.back}</Button>
    </div>
  )
}

function Figures({ metrics }: { metrics: LiveMetrics }) {
  const l10n = useLocalizations()
  const t = l10n.of(summaryTexts)
  const { uniqueViewers, peakViewers, reactions, messages, gifts, durationMs } = metrics
  // Undefined means that a figure isn't known and is shown in words; 0 is a real count and is
  // formatted as one.
  const number = (n: number | undefined) => (n === undefined ? t.unknown : l10n.formatCount(n))
  // The rows appear in this order. Gifts are listed only when there were some: with 0 the list has
  // five rows, with 3 it has six. The duration doesn't pass through `number`, so it has no wording
  // for an unknown value.
  const figures = [
    [t.unique, number(uniqueViewers)],
    [t.peak, number(peakViewers)],
    [t.reactions, number(reactions)],
    [t.duration, formatHoursMinutesSeconds(durationMs)],
    [t.messages, number(messages)],
    ...(gifts > 0 ? [[t.gifts, number(gifts)]] : []),
  ]
  // The label serves as the key of its row, so no two labels may be the same within a language.
  return (
    <dl className={styles.figures}>
      {figures.map(([label, figure]) => (
        <div key={label}>
          <dt>{label}</dt>
          <dd>{figure}</dd>
        </div>
      ))}
    </dl>
  )
}
