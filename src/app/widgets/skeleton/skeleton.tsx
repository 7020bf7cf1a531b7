import type { CSSProperties, ReactNode } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './skeleton.module.css'

const skeletonTexts = texts({
  en: { loading: 'Loading content' },
  ru: { loading: 'Загрузка содержимого' },
})

/** Grey shapes in place of content that is on its way: one thing to a screen reader, nothing to a finger. */
export function Skeleton({ children }: { children: ReactNode }) {
  const t = useTexts(skeletonTexts)
  return (
    <div role="img" aria-label={t.loading} className={styles.skeleton}>
      {children}
    </div>
  )
}

interface BlockProps {
  /** The full width when left out. */
  width?: number | string
  height: number | string
  radius: number | string
}

export function SkeletonBlock({ width = '100%', height, radius }: BlockProps) {
  return <div className={styles.block} style={{ width, height, borderRadius: radius }} />
}

/** Heights of text grow with the member's text size. */
const line = (points: number) => `${points / 16}rem`

interface RowsProps {
  count: number
  /** How wide the pictures at their beginning are. */
  face?: number
}

export function SkeletonRows({ count, face = 40 }: RowsProps) {
  return (
    <Skeleton>
      {Array.from({ length: count }, (_, i) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: rows of a placeholder never move
        <div key={i} className={styles.row}>
          <SkeletonBlock width={face} height={face} radius="50%" />
          <div className={styles.lines}>
            <SkeletonBlock width={i % 2 ? '70%' : '55%'} height={line(14)} radius={6} />
            <SkeletonBlock width="85%" height={line(12)} radius={6} />
          </div>
        </div>
      ))}
    </Skeleton>
  )
}

interface GridProps {
  columns: number
  count: number
  gap?: number
  /** Width to height of a cell. */
  aspect?: number
}

export function SkeletonGrid({ columns, count, gap = 2, aspect = 1 }: GridProps) {
  const layout: CSSProperties = { gap, gridTemplateColumns: `repeat(${columns}, 1fr)` }
  return (
    <Skeleton>
      <div className={styles.grid} style={layout}>
        {Array.from({ length: count }, (_, i) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: cells of a placeholder never move
          <div key={i} className={styles.block} style={{ aspectRatio: aspect }} />
        ))}
      </div>
    </Skeleton>
  )
}
