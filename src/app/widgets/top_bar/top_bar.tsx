import { createContext, type ReactNode, use } from 'react'
import { BackIcon, CloseIcon } from '@/core/icons/action_icons'
import { useLocalizations } from '@/core/l10n/react'
import { type Texts, texts } from '@/core/l10n/texts'
import { usePage } from '@/platform/navigation/use_page'
import { IconButton } from '../button/icon_button'
import styles from './top_bar.module.css'

const barTexts = texts({
  en: { back: 'Back', close: 'Close' },
  ru: { back: 'Назад', close: 'Закрыть' },
})

/** What the route calls its screen. */
export const ScreenTitle = createContext<Texts<string> | undefined>(undefined)

interface TopBarProps {
  /** For a screen whose name is known only once its content has loaded. */
  title?: ReactNode
  children?: ReactNode
}

/** The bar above a screen: the way back, what the screen is, and what can be done with it. */
export function TopBar({ title, children }: TopBarProps) {
  const l10n = useLocalizations()
  const t = l10n.of(barTexts)
  const ownTitle = use(ScreenTitle)
  const heading = title ?? (ownTitle && l10n.of(ownTitle))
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
      {heading !== undefined && (
        <h1 id={page.titleId} className={styles.title}>
          {typeof heading === 'string' ? <span className={styles.words}>{heading}</span> : heading}
        </h1>
      )}
      <div className={styles.actions}>{children}</div>
    </header>
  )
}
