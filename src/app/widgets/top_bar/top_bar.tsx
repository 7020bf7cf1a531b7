import type { ReactNode } from 'react'
import { BackIcon, CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { usePage } from '@/platform/navigation/use_page'
import { IconButton } from '../button/icon_button'
import styles from './top_bar.module.css'

const barTexts = texts({
  en: { back: 'Back', close: 'Close' },
  ru: { back: 'Назад', close: 'Закрыть' },
})

/** The bar above a screen: the way back, what the screen is, and what can be done with it. */
export function TopBar({ title, children }: { title?: ReactNode; children?: ReactNode }) {
  const t = useTexts(barTexts)
  const { nav, page } = usePage()
  const isDialog = page.kind === 'fullscreen'
  return (
    <header className={styles.bar}>
      {page.tab === undefined && (
        <IconButton
          label={isDialog ? t.close : t.back}
          icon={isDialog ? CloseIcon : BackIcon}
          onClick={() => nav.dismiss(page)}
        />
      )}
      {title !== undefined && <h1 className={styles.title}>{title}</h1>}
      <div className={styles.actions}>{children}</div>
    </header>
  )
}
