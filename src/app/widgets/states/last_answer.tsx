import { type ReactNode, useState } from 'react'
import type { Loaded } from '@/platform/container/container'
import { hideKeyboard } from '@/platform/screen/keyboard'
import styles from './last_answer.module.css'

/** While somebody types, each text asks anew: what the last one found stays until the next answer is there. */
export function useLastAnswer<T>(answer: Loaded<T>): Loaded<T> {
  const [last, keep] = useState(answer)
  const isOnWay = answer.busy && answer.value === undefined
  if (!isOnWay && answer !== last) keep(answer)
  return isOnWay && last.value !== undefined ? { value: last.value, busy: true } : answer
}

/** Rows that were found for an earlier text: they take no tap, and fade when the next answer takes its time. */
export function LastAnswer({ isOld, children }: { isOld: boolean; children: ReactNode }) {
  return (
    <div className={styles.answer} inert={isOld} onTouchMove={hideKeyboard}>
      {children}
    </div>
  )
}
