/*
 * Shows the points a stream has earned from gifts and, where the stream can be promoted, its level
 * and the way to the next one. Levels count from 1 while the list of names counts from 0, so the
 * name of a reached level is one place before its number. The texts are shared with the sheet that
 * explains the levels.
 */
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { promotionLevels } from '../../finding/domain/live_promotion'
import type { GiftProgress } from '../domain/gift_delivery'
import styles from './gifts.module.css'

/** What gifts bring a stream. A level without a name is newer than this app. */
export const goalTexts = texts({
  en: {
    // A missing name is filtered out together with its separator, so level 7 without one reads
    // "Level 7".
    level: (level: number, name: string | undefined) => [`Level ${level}`, name].filter(Boolean).join(' · '),
    points: (n: number | string) => `${n} points`,
    pointsTo: (n: number | string, name: string) => `${n} points to ${name}`,
    isPrivate: 'Promotion is available for public streams.',
  },
  ru: {
    level: (level, name) => [`Уровень ${level}`, name].filter(Boolean).join(' · '),
    points: n => `${n} очков`,
    pointsTo: (n, name) => `Ещё ${n} очков до уровня «${name}»`,
    isPrivate: 'Продвижение доступно открытым эфирам.',
  },
})

/** How far a stream is from its next level. */
export function LiveGiftGoal({ progress }: { progress: GiftProgress }) {
  const t = useTexts(goalTexts)
  const names = useTexts(promotionLevels)
  const { points, level, canPromote, next } = progress
  // The name at `level` belongs to the next level: at level 0 with 120 of 500 points, the line
  // says 380 points to `names[0]`.
  const nextName = names[level]
  return (
    <div className={styles.goal}>
      {canPromote && level > 0 && <p>{t.level(level, names[level - 1])}</p>}
      <p>{t.points(points)}</p>
      {!canPromote && <p>{t.isPrivate}</p>}
      {canPromote && next !== undefined && (
        <>
          <progress value={points} max={next} aria-hidden="true" />
          {nextName && <p>{t.pointsTo(next - points, nextName)}</p>}
        </>
      )}
    </div>
  )
}
