/*
 * Explains what each level brings a stream and how many points it takes, and marks the level that
 * the stream has now. The thresholds come from the live limits, while names and descriptions are
 * matched to them by position, so the three lists must keep the same order. Without thresholds,
 * the sheet says that the guide is unavailable and the list stays empty.
 */
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { liveLimitsProvider } from '../../domain/live_limits'
import { promotionLevels } from '../../finding/domain/live_promotion'
import { goalTexts } from './gift_goal'
import styles from './gifts.module.css'

/**
 * The first entry of `levels` describes level 1, in both languages. Moving an entry would put its
 * text under another level's threshold.
 */
const levelsTexts = texts({
  en: {
    title: 'Live levels',
    close: 'Close',
    none: 'The guide is currently unavailable.',
    about:
      'Gifts earn points for the current stream. Points start at zero in every new stream. Promotion is available for public streams.',
    levels: [
      'The stream card appears next to Stories.',
      'A stream preview appears in Reels for viewers with similar interests who do not follow the host.',
      'The stream receives extra promotion in Stories and Reels, a gold frame, and a featured spot in LIVE.',
      'The announcement appears in notifications for everyone with access to the stream, including people who do not follow the host. Pushes go to people who allow live notifications.',
    ],
  },
  ru: {
    title: 'Уровни эфира',
    close: 'Закрыть',
    none: 'Описание уровней пока недоступно.',
    about:
      'Подарки дают очки текущему эфиру. В каждом новом эфире очки набираются заново. Продвижение доступно открытым эфирам.',
    levels: [
      'Карточка эфира появляется рядом с историями.',
      'Превью эфира появляется в Reels у зрителей со схожими интересами, которые ещё не подписаны на ведущего.',
      'Эфир получает дополнительное продвижение в историях и Reels, золотую рамку и место в верхней подборке LIVE.',
      'Анонс появляется в уведомлениях у всех, кому доступен эфир, включая тех, кто не подписан на ведущего. Пуш получают пользователи, разрешившие уведомления об эфирах.',
    ],
  },
})

/** What gifts can do for a stream. */
export function LevelsSheet({ currentLevel }: { currentLevel: number | undefined }) {
  // The whole localizations are needed here, not only texts: `formatCount` turns the points into a
  // string, which `goalTexts.points` accepts as well as a number.
  const l10n = useLocalizations()
  const t = l10n.of(levelsTexts)
  const goal = l10n.of(goalTexts)
  const names = l10n.of(promotionLevels)
  const { nav, page } = usePage()
  // Picks only the thresholds, lowest level first: index 0 is level 1. A current level of 0, or
  // none, matches no entry, so nothing is marked.
  const levels = useWatch(liveLimitsProvider, each => each?.giftLevels)
  return (
    <>
      <AppSheetHeader title={t.title} actionLabel={t.close} onAction={() => nav.close(page)} />
      <div className={styles.sheet}>
        <p>{levels ? t.about : t.none}</p>
        <ol className={styles.levels}>
          {levels?.map((points, i) => (
            <li key={points} aria-current={currentLevel === i + 1 || undefined}>
              <h3>{goal.level(i + 1, names[i])}</h3>
              <b>{goal.points(l10n.formatCount(points))}</b>
              <p>{t.levels[i]}</p>
            </li>
          ))}
        </ol>
      </div>
    </>
  )
}
