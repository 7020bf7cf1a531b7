import { useId } from 'react'
import { useHandler } from '@/core/errors/react'
import { Row, type RowProps, subtitleId } from './row'
import styles from './rows.module.css'

interface AppSwitchListTileProps extends Omit<RowProps, 'disabled'> {
  /** Shown as it is: the row keeps no state of its own. */
  value: boolean
  /** Without it the row is disabled. */
  onChanged?: ((value: boolean) => unknown) | undefined
  /** 'check': a tick, for one of several things to choose. 'switch': for a setting. */
  look?: 'switch' | 'check'
}

export function AppSwitchListTile({ value, onChanged, look = 'switch', ...row }: AppSwitchListTileProps) {
  const id = useId()
  const change = useHandler(onChanged)
  const control = (
    <input
      id={id}
      type="checkbox"
      role={look === 'switch' ? 'switch' : undefined}
      className={styles[look]}
      checked={value}
      disabled={!onChanged}
      aria-disabled={row.busy}
      aria-describedby={row.subtitle !== undefined ? subtitleId(id) : undefined}
      onChange={() => !row.busy && change?.(!value)}
    />
  )
  return (
    <Row {...row} id={id} disabled={!onChanged} trailing={control}>
      <label htmlFor={id} className={styles.action}>
        {row.title}
      </label>
    </Row>
  )
}
