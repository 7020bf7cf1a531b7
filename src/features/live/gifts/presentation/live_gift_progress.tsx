/*
 * Shows how a stream stands with its gifts: a score button, faces of givers, a button for the
 * ranking and, if the stream can be promoted, a track towards its next level. The outer component
 * watches the progress and decides whether there is anything to show, so the inner one can count
 * on having it. While there is news of a level, that news takes the place of the score and is also
 * spoken. Levels count from 1 but the lists of names, texts and signs from 0, so a level's own
 * entry is at `level - 1`.
 */
import { BadgeCheck, Clapperboard, Globe, Images, UsersRound } from 'lucide-react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { useHandler } from '@/core/errors/react'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { useWatch } from '@/platform/container/react'
import { promotionLevels } from '../../finding/domain/live_promotion'
import type { GiftProgress } from '../domain/gift_delivery'
import { goalTexts } from './gift_goal'
import { GiftTrack } from './gift_track'
import styles from './gifts.module.css'
import { levelNewsProvider } from './level_news'
import { LevelsSheet } from './levels_sheet'
import { liveGiftLeadersProvider, liveGiftsProvider } from './live_gifts'
import { giverLabel, RankingSheet } from './ranking_sheet'

const progressTexts = texts({
  en: {
    short: (level: number, points: string) => `Lvl ${level} · ${points}`,
    unlockedBy: (name: string) => `${name} unlocked the goal`,
    ranking: 'Full ranking',
    reached: [
      'The stream is now featured by Stories',
      'The stream is now featured in Reels',
      'The stream is now featured in LIVE',
      'All-Tavo announcement unlocked',
    ],
  },
  ru: {
    short: (level, points) => `Ур. ${level} · ${points}`,
    unlockedBy: name => `Цель открыл(а) ${name}`,
    ranking: 'Весь топ',
    reached: [
      'Эфир появился рядом с историями',
      'Эфир вышел в Reels',
      'Эфир в верхней подборке LIVE',
      'Открыт глобальный анонс',
    ],
  },
})

/** For levels 1 to 4. */
const signs = [
  { icon: Images, tone: '#ffb8ac' },
  { icon: Clapperboard, tone: '#d7bcff' },
  { icon: BadgeCheck, tone: '#d2aa6e' },
  { icon: Globe, tone: '#99edd9' },
]

interface LiveGiftProgressProps {
  streamId: string
  /** On the host's own screen. */
  isHost?: boolean
  /** Small, between the pictures of those who are on stage. */
  isCompact: boolean
}

/** What a stream has been given, by whom, and how far it is to its next level. */
export function LiveGiftProgress(props: LiveGiftProgressProps) {
  const progress = useWatch(liveGiftsProvider(props.streamId), ({ value }) => value?.progress)
  // Nothing is shown until progress is there. A stream that cannot be promoted stays hidden at 0
  // points and appears, without a track, as soon as it has some.
  if (!progress || (!progress.canPromote && progress.points === 0)) return null
  return <Progress {...props} progress={progress} />
}

function Progress({
  streamId,
  isHost = false,
  isCompact,
  progress,
}: LiveGiftProgressProps & { progress: GiftProgress }) {
  const l10n = useLocalizations()
  const t = l10n.of(progressTexts)
  const goal = l10n.of(goalTexts)
  const names = l10n.of(promotionLevels)
  const { showAppSheet } = useDialogs()
  const news = useWatch(levelNewsProvider(streamId))
  const { points, level, canPromote, next } = progress
  const count = l10n.formatCount(points)
  // Undefined both at level 0 and for a stream that cannot be promoted, so the lines below need
  // only this one check to choose between a level and bare points.
  const shownLevel = canPromote && level > 0 ? level : undefined
  // In the compact form the level already stands before the number, so the bare count is enough
  // there; otherwise the points are written out.
  const words = isCompact && shownLevel ? count : goal.points(count)
  // The full wording, for the tooltip and for screen readers, because the button itself may show
  // only the short form.
  const hint = shownLevel ? `${goal.level(level, names[level - 1])} · ${goal.points(count)}` : words
  const openLevels = () => void showAppSheet(() => <LevelsSheet currentLevel={shownLevel} />)
  const openRanking = () => void showAppSheet(() => <RankingSheet streamId={streamId} isHost={isHost} />)
  // The name of the level after this one, as the list starts with level 1: at level 2, `names[2]`
  // belongs to level 3. At the last level it is undefined.
  const nextName = names[level]
  // Without a `next` the last level is reached and its name is the label. Otherwise the label
  // tells the points still missing: with `next` at 500 and 320 points, it is 180.
  const missing =
    next === undefined ? names.at(-1) : nextName && goal.pointsTo(l10n.formatCount(next - points), nextName)
  return (
    <div
      className={styles.progress}
      data-compact={isCompact ? (isHost ? 'host' : 'viewer') : undefined}
      data-private={!canPromote || undefined}
    >
      {/* Screen readers don't tell of news inside a button. */}
      <Spoken isNews>{news && (t.reached[news.level - 1] ?? t.reached.at(-1))}</Spoken>
      <div className={styles.standing}>
        <button type="button" className={styles.score} title={hint} aria-label={hint} onClick={openLevels}>
          {news ? (
            <Reached key={news.level} level={news.level} />
          ) : shownLevel ? (
            t.short(level, words)
          ) : (
            words
          )}
        </button>
        {points > 0 && <Leaders streamId={streamId} sender={news?.milestone?.sender} isCompact={isCompact} />}
        <button
          type="button"
          className={styles.ranking}
          title={t.ranking}
          aria-label={t.ranking}
          onClick={openRanking}
        >
          <UsersRound size={isCompact ? 12 : 15} aria-hidden="true" />
        </button>
      </div>
      {canPromote && (
        <GiftTrack
          key={streamId}
          level={level}
          value={next === undefined ? 1 : Math.min(1, points / next)}
          label={missing ?? ''}
        />
      )}
    </div>
  )
}

function Reached({ level }: { level: number }) {
  const l10n = useLocalizations()
  // A level beyond the four signs gets the last one. The `!` holds because the list is never
  // empty.
  const { icon: Icon, tone } = signs[level - 1] ?? signs.at(-1)!
  return (
    <span className={styles.reached} style={{ color: tone }}>
      <Icon size={15} aria-hidden="true" />
      {l10n.of(goalTexts).level(level, l10n.of(promotionLevels)[level - 1])}
    </span>
  )
}

interface LeadersProps {
  streamId: string
  /** Whose gift has just brought the stream to another level. */
  sender: UserSummary | undefined
  isCompact: boolean
}

function Leaders({ streamId, sender, isCompact }: LeadersProps) {
  const l10n = useLocalizations()
  // Until the leaders are loaded the list is empty, so a sender who is known already can still be
  // shown below.
  const leaders = useWatch(liveGiftLeadersProvider(streamId), ({ value }) => value?.items) ?? []
  const size = isCompact ? 13 : 19
  // A sender who is not among the leaders takes the place of the whole row for as long as the news
  // lasts. One who is among them is visible anyway, and the row stays as it is.
  if (sender && !leaders.some(({ user }) => user.id === sender.id))
    return <Face user={sender} size={size} label={l10n.of(progressTexts).unlockedBy(sender.displayName)} />
  // The list comes in order of rank, so the index gives the place: `giverLabel` turns 0 into #1.
  return leaders.map((each, i) => (
    <Face
      key={each.user.id}
      user={each.user}
      size={size}
      label={giverLabel(l10n, i, each, l10n.formatCount(each.points))}
    />
  ))
}

function Face({ user, size, label }: { user: UserSummary; size: number; label: string }) {
  const openProfile = useOpenProfile()
  const open = useHandler(() => openProfile(user))
  return (
    <button type="button" className={styles.face} title={label} aria-label={label} onClick={open}>
      <UserAvatar user={user} size={size} />
    </button>
  )
}
