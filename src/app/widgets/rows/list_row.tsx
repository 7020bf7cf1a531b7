import { type ReactNode, useId } from 'react'
import { useHandler } from '@/core/errors/react'
import { Row, type RowProps, subtitleId } from './row'
import styles from './rows.module.css'

interface ListRowProps extends RowProps {
  trailing?: ReactNode
  destructive?: boolean
  /** For a row that shows and hides what follows it. */
  expanded?: boolean
  /** This row is the one in force, of several to choose from. */
  current?: boolean
  onClick?: () => unknown
}

/** One line of a list or of settings: a button when it has something to do. */
export function ListRow({ onClick, expanded, current, ...row }: ListRowProps) {
  const id = useId()
  const press = useHandler(onClick)
  return (
    <Row {...row} id={id}>
      {press ? (
        <button
          type="button"
          className={styles.action}
          disabled={row.disabled}
          aria-disabled={row.busy}
          aria-expanded={expanded}
          aria-current={current}
          aria-describedby={row.subtitle !== undefined ? subtitleId(id) : undefined}
          onClick={row.busy ? undefined : press}
        >
          {row.title}
        </button>
      ) : (
        <span>{row.title}</span>
      )}
    </Row>
  )
}
