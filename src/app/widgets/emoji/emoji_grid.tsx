import { type KeyboardEvent, useEffect, useMemo, useRef, useState } from 'react'
import { after } from '@/platform/time/timers'
import styles from './emoji_picker.module.css'

interface EmojiGridProps {
  /** The emoji to choose from, with spaces between them. */
  emoji: string
  onEmoji: (emoji: string) => void
}

/** The sizes of the grid, as the style sheet has made them. */
interface Layout {
  columns: number
  /** In pixels: the height of a row. */
  cell: number
  /** How many rows fit on the screen. */
  rows: number
}

/** In rows. The sheet slides in from below: so many are enough for its first frame, the rest follows in the next. */
const firstLook = 14

/** Thousands of emoji, of which only those near the visible ones are in the page. */
export function EmojiGrid({ emoji, onEmoji }: EmojiGridProps) {
  const all = useMemo(() => emoji.split(' '), [emoji])
  const scroller = useRef<HTMLDivElement>(null)
  const [layout, setLayout] = useState<Layout>()
  /** The first visible row. */
  const [top, setTop] = useState(0)
  /** How many screens of rows are in the page above and below the visible ones: at first none, to open fast. */
  const [beyond, setBeyond] = useState(0)
  /** The place of the emoji that has the keyboard's focus. */
  const [current, setCurrent] = useState(0)
  const isMoving = useRef(false)

  useEffect(() => {
    const box = scroller.current!
    const observer = new ResizeObserver(() => setLayout(layoutOf(box)))
    observer.observe(box)
    return () => observer.disconnect()
  }, [])
  useEffect(() => after(300, () => setBeyond(1)), [])

  // Only now is the row of the next emoji in the page, and can take the focus.
  useEffect(() => {
    if (!isMoving.current) return
    isMoving.current = false
    scroller.current!.querySelector<HTMLElement>(`[data-place="${current}"]`)?.focus()
  }, [current])

  const { columns, cell, rows } = layout ?? { columns: 1, cell: 0, rows: firstLook }
  const firstRow = Math.max(0, top - rows * beyond)
  const first = firstRow * columns
  const shown = all.slice(first, (top + rows * (1 + beyond) + 1) * columns)
  // A finger may have scrolled the focused emoji away: then Tab leads to the first visible one.
  const stop = current >= first && current < first + shown.length ? current : top * columns

  const move = (event: KeyboardEvent) => {
    const steps: Record<string, number> = {
      ArrowLeft: -1,
      ArrowRight: 1,
      ArrowUp: -columns,
      ArrowDown: columns,
      PageUp: -columns * rows,
      PageDown: columns * rows,
      Home: -all.length,
      End: all.length,
    }
    const step = steps[event.key]
    if (step === undefined) return
    event.preventDefault()
    const next = Math.max(0, Math.min(all.length - 1, stop + step))
    const row = Math.floor(next / columns)
    const nextTop = Math.min(row, Math.max(top, row - rows + 1))
    scroller.current!.scrollTop = nextTop * cell
    isMoving.current = true
    setTop(nextTop)
    setCurrent(next)
  }

  return (
    <div className={styles.room}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the buttons inside */}
      <div
        ref={scroller}
        className={styles.scroller}
        onScroll={({ currentTarget }) => layout && setTop(Math.floor(currentTarget.scrollTop / cell))}
        onKeyDown={move}
      >
        <div style={{ height: layout && Math.ceil(all.length / columns) * cell }}>
          <div className={styles.cells} style={{ translate: `0 ${firstRow * cell}px` }}>
            {shown.map((each, i) => (
              <button
                key={each}
                type="button"
                data-place={first + i}
                tabIndex={first + i === stop ? 0 : -1}
                onClick={() => {
                  setCurrent(first + i)
                  onEmoji(each)
                }}
              >
                {each}
              </button>
            ))}
          </div>
        </div>
      </div>
    </div>
  )
}

function layoutOf(scroller: HTMLElement): Layout {
  const { gridTemplateColumns, gridAutoRows } = getComputedStyle(scroller.querySelector(`.${styles.cells}`)!)
  const cell = Number.parseFloat(gridAutoRows)
  return {
    cell,
    columns: gridTemplateColumns.split(' ').length,
    rows: Math.max(1, Math.round(scroller.clientHeight / cell)),
  }
}
