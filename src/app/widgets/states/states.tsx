import type { LucideIcon } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { isMissing } from '@/core/network/api_exception'
import { Button, Spinner } from '../button/button'
import styles from './states.module.css'

const stateTexts = texts({
  en: { retry: 'Retry' },
  ru: { retry: 'Повторить' },
})

interface ErrorRetryProps {
  error: unknown
  /** The button is busy until its promise settles. */
  onRetry?: () => unknown
  /** Said in place of the error, without a button, when the service knows of no such thing. */
  notFoundText?: string
}

export function ErrorRetry({ error, onRetry, notFoundText }: ErrorRetryProps) {
  const l10n = useLocalizations()
  const t = useTexts(stateTexts)
  const [isBusy, setIsBusy] = useState(false)
  const retry = async () => {
    setIsBusy(true)
    try {
      await onRetry?.()
    } finally {
      setIsBusy(false)
    }
  }
  const gone = notFoundText !== undefined && isMissing(error)
  return (
    <div className={styles.state} role="alert">
      <p className={styles.muted}>{gone ? notFoundText : userFacingMessage(l10n, error)}</p>
      {onRetry && !gone && (
        <Button kind="text" busy={isBusy} onClick={retry}>
          {t.retry}
        </Button>
      )}
    </div>
  )
}

interface ContentToComeProps extends ErrorRetryProps {
  busy: boolean
}

/** In the place of a screen's content until there is some. */
export function ContentToCome({ busy, ...failure }: ContentToComeProps) {
  if (failure.error !== undefined && !busy) return <ErrorRetry {...failure} />
  return (
    <div className={styles.middle}>
      <Spinner size={32} stroke={3} />
    </div>
  )
}

/** What has to be done first, with a spinner above its words. */
export function Preparing({ children }: { children: ReactNode }) {
  return (
    <div className={`${styles.middle} ${styles.muted}`} role="status">
      {children}
    </div>
  )
}

/** Says that something is being saved. It lies over the content below the bar, so that nothing moves for it. */
export function SavingBar({ label }: { label: string }) {
  return <progress className={styles.saving} aria-label={label} />
}

export function EmptyHint({ text }: { text: string }) {
  return <p className={`${styles.state} ${styles.muted}`}>{text}</p>
}

/** A whole screen that says one thing. */
export function MessageView({
  text,
  icon: Icon,
  button,
}: {
  text: string
  icon?: LucideIcon
  button?: ReactNode
}) {
  return (
    <div className={styles.state}>
      {Icon && <Icon size={48} color="var(--accent)" aria-hidden="true" />}
      <p>{text}</p>
      {button}
    </div>
  )
}
