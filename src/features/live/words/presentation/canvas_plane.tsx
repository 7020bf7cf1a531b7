import { type CSSProperties, type ReactNode, type Ref, useCallback, useState } from 'react'
import { flushSync } from 'react-dom'
import { placeOf } from '../domain/canvas_place'
import type { CanvasWords } from '../domain/canvas_words'
import styles from './canvas.module.css'

interface CanvasPlaneProps {
  /** The area around the plane, too: in the editor, fingers move words from there. */
  area?: Ref<HTMLDivElement>
  children: ReactNode
}

/** The same piece of the picture on every phone: what lies on it is measured by its width alone. */
export function CanvasPlane({ area, children }: CanvasPlaneProps) {
  return (
    <div ref={area} className={styles.area} data-edited={area !== undefined || undefined}>
      <div className={styles.plane}>{children}</div>
    </div>
  )
}

interface PlacedWordsProps {
  words: CanvasWords
  /** In the editor: what a tap does, and the id by which fingers find the words. */
  select?: (() => void) | undefined
  id?: string
  isSelected?: boolean
  /** Fingers and arrow keys can move the words. */
  isMovable?: boolean
}

export function PlacedWords({ words, select, id, isSelected, isMovable }: PlacedWordsProps) {
  /** How high the words are, compared with their width: known once the browser has laid them out. */
  const [shape, setShape] = useState(0)
  const measure = useCallback((box: HTMLElement) => {
    const observer = new ResizeObserver(([entry]) => {
      const { inlineSize, blockSize } = entry!.borderBoxSize[0]!
      // Drawn at once, or the words would be seen in a wrong place for a moment.
      if (inlineSize > 0) flushSync(() => setShape(blockSize / inlineSize))
    })
    observer.observe(box)
    return () => observer.disconnect()
  }, [])
  const { middle, scale } = placeOf(words, shape)
  const look = {
    '--size': words.fontSize,
    '--width': words.width,
    top: `${100 * middle.y}cqw`,
    left: `${100 * middle.x}cqw`,
    color: words.color,
    transform: `translate(-50%, -50%) rotate(${words.rotation}rad) scale(${scale})`,
  } as CSSProperties
  const Box = select ? 'button' : 'div'
  return (
    <Box
      ref={measure as never}
      className={styles.words}
      dir="auto"
      style={look}
      data-layer={id}
      data-plate={words.background || undefined}
      aria-keyshortcuts={isMovable ? 'ArrowLeft ArrowRight ArrowUp ArrowDown' : undefined}
      {...(select && { type: 'button', 'aria-pressed': isSelected, onClick: select })}
    >
      {words.text}
    </Box>
  )
}
