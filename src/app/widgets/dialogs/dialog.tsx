import type { ComponentType, ReactNode } from 'react'
import { usePage } from '@/platform/navigation/use_page'
import styles from './dialogs.module.css'

interface DialogProps {
  icon?: ComponentType<{ 'aria-hidden': 'true' }>
  title: string
  /** May have several paragraphs. */
  message?: ReactNode
  /** The field to fill in, where the dialog asks for something. */
  field?: ReactNode
  /** The buttons. */
  children: ReactNode
}

/** In the middle of the screen, over a page that waits. */
export function Dialog({ icon: Icon, title, message, field, children }: DialogProps) {
  const { nav, page } = usePage()
  return (
    <div className={styles.shade}>
      <button
        type="button"
        className={styles.beside}
        tabIndex={-1}
        aria-hidden
        onClick={() => nav.dismiss(page)}
      />
      <div
        className={styles.dialog}
        role="alertdialog"
        aria-modal
        aria-labelledby={page.titleId}
        aria-describedby={message ? `${page.titleId}-message` : undefined}
        tabIndex={-1}
      >
        {Icon && <Icon aria-hidden="true" />}
        <h2 id={page.titleId}>{title}</h2>
        {message && (
          <div id={`${page.titleId}-message`} className={styles.message}>
            {message}
          </div>
        )}
        {field && <div className={styles.field}>{field}</div>}
        <div className={styles.buttons}>{children}</div>
      </div>
    </div>
  )
}
