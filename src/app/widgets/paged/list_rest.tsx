import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { Spinner } from '../button/button'
import { ErrorRetry } from '../states/states'
import styles from './paged.module.css'

const restTexts = texts({
  en: { loadingMore: 'Loading more' },
  ru: { loadingMore: 'Загружаем ещё' },
})

interface ListRestProps {
  hasMore: boolean
  error?: unknown
  retry: () => unknown
}

/** What is still to come at one end of a list, or why it does not. */
export function ListRest({ hasMore, error, retry }: ListRestProps) {
  const t = useTexts(restTexts)
  if (error !== undefined) return <ErrorRetry error={error} onRetry={retry} />
  if (!hasMore) return null
  return (
    <div className={styles.foot} role="progressbar" aria-label={t.loadingMore}>
      <Spinner size={28} stroke={2.5} />
    </div>
  )
}
