import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import type { Loaded } from '@/platform/container/container'
import { hideKeyboard } from '@/platform/screen/keyboard'
import { moved } from '@/platform/touch/gestures'
import styles from './last_answer.module.css'

/** While somebody types, each text asks anew: what the last one found stays until the next answer is there. */
export function useLastAnswer<T>(answer: Loaded<T>): Loaded<T> {
  const [last, keep] = useState(answer)
  const isOnWay = answer.busy && answer.value === undefined
  if (!isOnWay && answer !== last) keep(answer)
  return isOnWay && last.value !== undefined ? { value: last.value, busy: true } : answer
}

/**
 * Rows that were found for an earlier text: they take no tap, and fade when the next answer takes its time. What that
 * brings takes none at first, unless it lay there before.
 */
export function LastAnswer({ isOld, children }: { isOld: boolean; children: ReactNode }) {
  const box = useRef<HTMLDivElement>(null)
  const places = useRef<ReadonlyMap<Element, number>>(new Map())
  useLayoutEffect(() => {
    const before = places.current
    const rows = [...box.current!.children] as HTMLElement[]
    places.current = new Map(rows.map(row => [row, row.offsetTop]))
    if (before.size > 0) for (const row of rows) if (before.get(row) !== row.offsetTop) moved(row)
  })
  return (
    <div ref={box} className={styles.answer} inert={isOld} onTouchMove={hideKeyboard}>
      {children}
    </div>
  )
}
