import type { ReactNode } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useGoodStart } from '@/features/app_update/presentation/good_start'
import { useOperations, useWatch } from '@/platform/container/react'
import { activeWindowProvider } from '@/platform/page/windows'
import { BrandMark } from '../widgets/brand/brand'
import { Button } from '../widgets/button/button'
import styles from './frame.module.css'

const windowTexts = texts({
  en: { elsewhere: 'Tavo is open in another window', useHere: 'Use here' },
  ru: { elsewhere: 'Tavo открыт в другом окне', useHere: 'Продолжить здесь' },
})

/** The app lives in one window at a time; the others offer to take it over. */
export function WindowGate({ children }: { children: ReactNode }) {
  const isElsewhere = useWatch(activeWindowProvider) === 'elsewhere'
  const { takeOver } = useOperations(activeWindowProvider)
  useGoodStart(isElsewhere)
  return isElsewhere ? <ElsewhereView useHere={takeOver} /> : children
}

export function ElsewhereView({ useHere }: { useHere: () => void }) {
  const t = useTexts(windowTexts)
  return (
    <main className={`${styles.centred} ${styles.elsewhere}`}>
      <BrandMark size={64} />
      <h1>{t.elsewhere}</h1>
      <Button compact onClick={useHere}>
        {t.useHere}
      </Button>
    </main>
  )
}
