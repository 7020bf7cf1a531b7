import { type ReactNode, useId } from 'react'
import { Row, type RowProps, subtitleId } from './row'
import styles from './rows.module.css'

interface ListRowProps extends RowProps {
  trailing?: ReactNode
  destructive?: boolean
  onClick?: () => void
}

/** One line of a list or of settings: a button when it has something to do. */
export function ListRow({ onClick, ...row }: ListRowProps) {
  const id = useId()
  return (
    <Row {...row} id={id}>
      {onClick ? (
        <button
          type="button"
          className={styles.action}
          disabled={row.disabled}
          aria-disabled={row.busy}
          aria-describedby={row.subtitle !== undefined ? subtitleId(id) : undefined}
          onClick={row.busy ? undefined : onClick}
        >
          {row.title}
        </button>
      ) : (
        <span>{row.title}</span>
      )}
    </Row>
  )
}
