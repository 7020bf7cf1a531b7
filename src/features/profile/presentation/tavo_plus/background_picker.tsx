/*
 * Lets the member pick a profile background from a grid and reports the choice through a callback,
 * storing nothing itself. The tile is exported because the shop of live backgrounds builds its
 * grid from it too, adding a line of its own below the name.
 */
import { Check } from 'lucide-react'
import type { ReactNode } from 'react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import {
  isLive,
  type ProfileBackground,
  profileBackgroundNames,
  stillBackgrounds,
} from '@/features/people/domain/profile_background'
import { BackgroundView } from '../background_view'
import styles from './backgrounds.module.css'

export const backgroundTexts = texts({
  en: { background: 'Profile background' },
  ru: { background: 'Фон профиля' },
})

interface BackgroundPickerProps {
  current: ProfileBackground
  /**
   * Called for a tap on any tile, the current one included.
   */
  choose: (background: ProfileBackground) => void
}

/** Offers all backgrounds that cost nothing, and the current one. */
export function BackgroundPicker({ current, choose }: BackgroundPickerProps) {
  const t = useTexts(backgroundTexts)
  // A live background is offered only while it is the current one, and then it comes first.
  // Without it no tile would be marked as chosen. After a switch to a still one, the live one
  // leaves this list.
  const offered = isLive(current) ? [current, ...stillBackgrounds] : stillBackgrounds
  return (
    <>
      <AppSheetHeader title={t.background} />
      <div className={styles.grid}>
        {offered.map(background => (
          <BackgroundTile
            key={background}
            background={background}
            isCurrent={background === current}
            onClick={() => choose(background)}
          />
        ))}
      </div>
    </>
  )
}

interface BackgroundTileProps {
  background: ProfileBackground
  isCurrent: boolean
  /** What stands below the name. */
  children?: ReactNode
  onClick: () => void
}

/**
 * The tile keeps no state: isCurrent sets both the check mark and aria-pressed. The mark is hidden
 * from screen readers because aria-pressed already tells them the same.
 */
export function BackgroundTile({ background, isCurrent, children, onClick }: BackgroundTileProps) {
  const names = useTexts(profileBackgroundNames)
  return (
    <button type="button" className={styles.tile} aria-pressed={isCurrent} onClick={onClick}>
      <BackgroundView background={background} />
      {isCurrent && <Check className={styles.mark} size={18} aria-hidden="true" />}
      <span className={styles.words}>
        <b>{names[background]}</b>
        {children && <span>{children}</span>}
      </span>
    </button>
  )
}
