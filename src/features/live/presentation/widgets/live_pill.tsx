import { ChevronDown, type LucideIcon } from 'lucide-react'
import { useHandler } from '@/core/errors/react'
import styles from './live_widgets.module.css'

interface LivePillProps {
  /** The name of the pill, for a screen reader and under a resting mouse. */
  label: string
  icon?: LucideIcon
  text?: string
  tone?: 'red'
  /** Absent for a pill that only shows something. */
  onClick?: (() => unknown) | undefined
  /** A sheet opens below. */
  opens?: boolean
}

/** A fact about a stream, or a button in its bars: readable over every picture. */
export function LivePill({ label, icon: Icon, text, tone, onClick, opens }: LivePillProps) {
  const press = useHandler(onClick)
  const content = (
    <>
      {Icon && <Icon size={18} aria-hidden="true" />}
      {text}
      {opens && <ChevronDown size={16} aria-hidden="true" />}
    </>
  )
  const shared = { className: styles.pill, title: label, 'aria-label': label, 'data-tone': tone }
  return press ? (
    <button type="button" {...shared} onClick={press}>
      {content}
    </button>
  ) : (
    <span role="img" {...shared}>
      {content}
    </span>
  )
}
