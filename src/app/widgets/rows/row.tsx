import type { ReactNode } from 'react'
import { Explanation } from './explanation'
import styles from './rows.module.css'

export interface RowProps {
  title: string
  subtitle?: ReactNode
  /** An icon or an avatar. */
  icon?: ReactNode
  /** The text that an info button after the title opens. */
  explanation?: string
  disabled?: boolean
  /** What the row shows is still being saved: it takes no tap, and keeps the focus. */
  busy?: boolean
}

interface FrameProps extends RowProps {
  id: string
  /** Holds the title, and takes every tap on the row that meets no other control. */
  children: ReactNode
  trailing?: ReactNode
  destructive?: boolean
}

/** What all rows of lists and settings look like. */
export function Row({
  id,
  title,
  subtitle,
  icon,
  explanation,
  disabled,
  busy,
  destructive,
  trailing,
  children,
}: FrameProps) {
  return (
    <div
      className={styles.row}
      data-disabled={disabled || undefined}
      data-busy={busy || undefined}
      data-destructive={destructive || undefined}
    >
      {icon && <span className={styles.icon}>{icon}</span>}
      <div className={styles.text}>
        <div className={styles.title}>{children}</div>
        {subtitle !== undefined && (
          <div id={subtitleId(id)} className={styles.subtitle}>
            {subtitle}
          </div>
        )}
      </div>
      {/* Explanations stand in one column, and a row whose value is on its way breaks as it will afterwards. */}
      {(trailing !== undefined || explanation !== undefined) && (
        <div className={styles.beside}>
          {explanation !== undefined && <Explanation title={title} text={explanation} />}
          <div className={styles.trailing}>{trailing}</div>
        </div>
      )}
    </div>
  )
}

export const subtitleId = (id: string) => `${id}-more`
