import { type KeyboardEvent, useEffect, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { after } from '@/platform/timers'
import styles from './emoji_picker.module.css'

interface EmojiGridProps {
  /** With spaces between. */
  emoji: string
  onEmoji: (emoji: string) => void
}

interface Layout {
  columns: number
  /** In pixels: the side of a cell. */
  cell: number
  /** So many rows fit. */
  rows: number
}

/** Thousands of emoji, of which only those near the visible ones are in the page. */
export function EmojiGrid({ emoji, onEmoji }: EmojiGridProps) {
  const all = useMemo(() => emoji.split(' '), [emoji])
  const room = useRef<HTMLDivElement>(null)
  const scroller = useRef<HTMLDivElement>(null)
  const [layout, setLayout] = useState<Layout>()
  /** The first visible row. */
  const [top, setTop] = useState(0)
  /** How many screens of rows are in the page above and below the visible ones: at first none, to open fast. */
  const [beyond, setBeyond] = useState(0)
  /** The one that the keyboard is at. */
  const [current, setCurrent] = useState(0)
  const isMoving = useRef(false)

  useLayoutEffect(() => {
    const measure = () => setLayout(layoutIn(room.current!))
    measure()
    const observer = new ResizeObserver(measure)
    observer.observe(room.current!)
    return () => observer.disconnect()
  }, [])
  useEffect(() => after(300, () => setBeyond(1)), [])

  // After the row of the next one has come into the page.
  useEffect(() => {
    if (!isMoving.current) return
    isMoving.current = false
    scroller.current!.querySelector<HTMLElement>(`[data-place="${current}"]`)?.focus()
  }, [current])

  if (!layout) return <div ref={room} className={styles.room} />
  const { columns, cell, rows } = layout
  const firstRow = Math.max(0, top - rows * beyond)
  const first = firstRow * columns
  const shown = all.slice(first, (top + rows * (1 + beyond) + 1) * columns)
  // A finger may have scrolled it away.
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
    <div ref={room} className={styles.room}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the buttons inside */}
      <div
        ref={scroller}
        className={styles.scroller}
        style={{ height: rows * cell }}
        onScroll={({ currentTarget }) => setTop(Math.floor(currentTarget.scrollTop / cell))}
        onKeyDown={move}
      >
        <div style={{ height: Math.ceil(all.length / columns) * cell }}>
          <div
            className={styles.cells}
            style={{
              gridTemplateColumns: `repeat(${columns}, 1fr)`,
              gridAutoRows: cell,
              translate: `0 ${firstRow * cell}px`,
            }}
          >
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

function layoutIn(room: HTMLElement): Layout {
  const glyph = Number.parseFloat(getComputedStyle(room).fontSize)
  const cell = Math.max(48, 1.25 * glyph + 4)
  return {
    cell,
    columns: Math.max(1, Math.floor((room.clientWidth - 12) / cell)),
    rows: Math.max(1, Math.floor(room.clientHeight / cell)),
  }
}
