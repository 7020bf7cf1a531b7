import type { ReactNode } from 'react'
import { Sheet } from '@/platform/navigation/sheet'
import { usePage } from '@/platform/navigation/use_page'
import { Button } from '../button/button'
import styles from './dialogs.module.css'

interface SheetPageProps {
  /** As high as a sheet may be, for what scrolls by itself. */
  isTall?: boolean
  children: ReactNode
}

/** A bottom sheet: around the screen of a location of kind 'sheet', and of what screens open themselves. */
export function SheetPage({ isTall, children }: SheetPageProps) {
  return (
    <Sheet>
      <div className={styles.sheet} data-tall={isTall || undefined}>
        {children}
      </div>
    </Sheet>
  )
}

interface AppSheetHeaderProps {
  title: string
  actionLabel?: string
  onAction?: () => void
}

export function AppSheetHeader({ title, actionLabel, onAction }: AppSheetHeaderProps) {
  const { page } = usePage()
  return (
    <header className={styles.header}>
      <h2 id={page.titleId}>{title}</h2>
      {actionLabel !== undefined && (
        <Button kind="text" disabled={!onAction} onClick={onAction}>
          {actionLabel}
        </Button>
      )}
    </header>
  )
}
