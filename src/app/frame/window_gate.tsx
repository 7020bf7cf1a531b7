/*
 * Draws the app unless another window has it, and otherwise offers to take it over. The first
 * press asks whether something is unfinished in the other window; if so, a warning appears and a
 * second press is needed. Once the app is taken over, the watched state changes and the gate draws
 * its children.
 */
import { type ReactNode, useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useGoodStart } from '@/features/app_update/presentation/good_start'
import { useOperations, useWatch } from '@/platform/container/react'
import { isLeftUnfinished } from '@/platform/page/leaving'
import { activeWindowProvider } from '@/platform/page/windows'
import { swallowRestOfDoubleTap } from '@/platform/touch/double_tap'
import { BrandMark } from '../widgets/brand/brand'
import { Button } from '../widgets/button/button'
import styles from './frame.module.css'

const windowTexts = texts({
  en: {
    elsewhere: 'Tavo is open in another window',
    useHere: 'Use here',
    unfinished:
      'A call, a stream or unsaved changes are still open there. If you continue here, the call or stream ends and the changes are lost.',
    endThere: 'End it and continue here',
  },
  ru: {
    elsewhere: 'Tavo открыта в другом окне',
    useHere: 'Продолжить здесь',
    unfinished:
      'Там идёт звонок или эфир либо остались несохранённые изменения. Если продолжить здесь, звонок или эфир прервётся, а изменения пропадут.',
    endThere: 'Прервать и продолжить здесь',
  },
})

/** The app lives in one window at a time; the others offer to take it over. */
export function WindowGate({ children }: { children: ReactNode }) {
  const isElsewhere = useWatch(activeWindowProvider) === 'elsewhere'
  useGoodStart(isElsewhere)
  // The children are unmounted while the app is elsewhere, so whatever state their components held
  // is gone when it comes back.
  return isElsewhere ? <Elsewhere /> : children
}

function Elsewhere() {
  const { takeOver } = useOperations(activeWindowProvider)
  // Lives only as long as this view: if the app moves elsewhere again later, the member is asked
  // anew.
  const [isAsked, setAsked] = useState(false)
  const goOnHere = async () => {
    // With nothing unfinished, one press is enough. After the warning, `isAsked` is true and the
    // press takes over without asking the other window again.
    if (isAsked || !(await isLeftUnfinished())) return takeOver()
    // The button stays in its place and now means to end what runs there. Without this, the second
    // tap of a double tap would confirm a warning that nobody has read.
    swallowRestOfDoubleTap()
    setAsked(true)
  }
  return <ElsewhereView useHere={goOnHere} isUnfinished={isAsked} />
}

interface ElsewhereViewProps {
  /**
   * A plain handler for the press, not a hook, despite its name. Its result is ignored, so it may
   * be asynchronous.
   */
  useHere: () => unknown
  /** Something would be lost there. */
  isUnfinished?: boolean
}

export function ElsewhereView({ useHere, isUnfinished = false }: ElsewhereViewProps) {
  const t = useTexts(windowTexts)
  return (
    <main className={`${styles.centred} ${styles.elsewhere}`}>
      <BrandMark size={64} />
      <h1>{t.elsewhere}</h1>
      {isUnfinished && <p role="status">{t.unfinished}</p>}
      <Button compact onClick={useHere}>
        {isUnfinished ? t.endThere : t.useHere}
      </Button>
    </main>
  )
}
