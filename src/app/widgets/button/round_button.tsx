import type { LucideIcon } from 'lucide-react'
import { useHandler } from '@/core/errors/react'
import { OneLineLabel } from '../layout/one_line_label'
import styles from './round_button.module.css'

interface RoundButtonProps {
  icon: LucideIcon
  label: string
  /** For the buttons that take a call or end it. */
  kind?: 'accept' | 'end'
  /** For a switch. While it is off, the button is light, so that nobody forgets. */
  on?: boolean
  onClick: () => unknown
}

/** One of a few large controls over a call or a stream. */
export function RoundButton({ icon: Icon, label, kind, on, onClick }: RoundButtonProps) {
  return (
    <button
      type="button"
      className={styles.round}
      data-kind={kind}
      aria-pressed={on}
      onClick={useHandler(onClick)}
    >
      <span>
        <Icon size={28} aria-hidden="true" />
      </span>
      <OneLineLabel text={label} />
    </button>
  )
}
