import { Music } from 'lucide-react'
import { useHandler } from '@/core/errors/react'
import styles from './reel_record.module.css'

interface ReelRecordProps {
  /** The sound plays. */
  isSpinning: boolean
  label: string
  onClick: () => unknown
}

/** The sound of a reel, as a record that turns. */
export function ReelRecord({ isSpinning, label, onClick }: ReelRecordProps) {
  return (
    <button
      type="button"
      className={styles.record}
      data-touch-target
      data-spinning={isSpinning || undefined}
      title={label}
      aria-label={label}
      onClick={useHandler(onClick)}
    >
      <span>
        <Music size={15} aria-hidden="true" />
      </span>
    </button>
  )
}
