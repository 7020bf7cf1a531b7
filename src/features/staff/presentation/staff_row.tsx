import { type ReactNode, useId } from 'react'
import styles from './staff_row.module.css'

interface StaffRowProps {
  title: string
  chips?: ReactNode
  leading?: ReactNode
  trailing?: ReactNode
  onClick: () => void
  children: ReactNode
}

/** The whole row takes the tap, but for the names in it: they open their profiles. */
export function StaffRow({ title, chips, leading, trailing, onClick, children }: StaffRowProps) {
  const more = useId()
  return (
    <div className={styles.row}>
      {leading}
      <div className={styles.text}>
        <div className={styles.title}>
          <button type="button" aria-describedby={more} onClick={onClick}>
            {title}
          </button>
          {chips}
        </div>
        <div id={more}>{children}</div>
      </div>
      {trailing}
    </div>
  )
}
