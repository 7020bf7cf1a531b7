import {
  memo,
  type ReactNode,
  type RefObject,
  useCallback,
  useEffect,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import styles from './paged.module.css'
import { RowSizes } from './row_window'

interface RowsProps<T> {
  items: readonly T[]
  /** The same function each time, as `row` should be. */
  keyOf: (item: T) => string
  row: (item: T) => ReactNode
  scroller: RefObject<HTMLElement | null>
}

/**
 * Rows of any size, of which only those near the visible part are in the page. They lie in the normal flow, so the
 * browser itself holds the place when something above it changes.
 */
export function Rows<T>({ items, keyOf, row, scroller }: RowsProps<T>) {
  const [sizes] = useState(() => new RowSizes())
  const keys = useMemo(() => items.map(keyOf), [items, keyOf])
  const [shown, setShown] = useState(() => sizes.carryOver(undefined, keys))
  if (shown.keys !== keys) setShown(sizes.carryOver(shown, keys))

  const before = useRef<HTMLLIElement>(null)
  const after = useRef<HTMLLIElement>(null)
  const follow = useRef(() => {})
  useLayoutEffect(() => {
    follow.current = () => {
      const { scrollTop, clientHeight } = scroller.current!
      setShown(sizes.next(shown, { start: scrollTop - before.current!.offsetTop, size: clientHeight }))
    }
  })

  // When an observer tells of a size, the layout is done, and to look where we are costs nothing.
  const [observer] = useState(
    () =>
      new ResizeObserver(changes => {
        for (const { target, borderBoxSize } of changes) {
          const key = rowKeys.get(target)
          if (key !== undefined) sizes.set(key, borderBoxSize[0]!.blockSize)
        }
        follow.current()
      }),
  )
  useEffect(() => {
    const box = scroller.current!
    const scrolled = () => follow.current()
    box.addEventListener('scroll', scrolled, { passive: true })
    observer.observe(box)
    observer.observe(before.current!)
    observer.observe(after.current!)
    return () => {
      box.removeEventListener('scroll', scrolled)
      observer.disconnect()
    }
  }, [scroller, observer])

  return (
    <ul className={styles.rows}>
      <li ref={before} className={styles.gap} style={{ height: shown.before }} aria-hidden="true" />
      {items.slice(shown.first, shown.end).map((item, i) => {
        const place = shown.first + i
        return (
          <Row key={keys[place]} name={keys[place]!} place={place} count={items.length} observer={observer}>
            <Content item={item} draw={row as (item: unknown) => ReactNode} />
          </Row>
        )
      })}
      <li ref={after} className={styles.gap} style={{ height: shown.after }} aria-hidden="true" />
    </ul>
  )
}

const rowKeys = new WeakMap<Element, string>()

interface RowProps {
  name: string
  place: number
  count: number
  observer: ResizeObserver
  children: ReactNode
}

function Row({ name, place, count, observer, children }: RowProps) {
  const watch = useCallback(
    (element: HTMLLIElement) => {
      rowKeys.set(element, name)
      observer.observe(element)
      return () => observer.unobserve(element)
    },
    [name, observer],
  )
  return (
    <li ref={watch} className={styles.row} aria-posinset={place + 1} aria-setsize={count}>
      {children}
    </li>
  )
}

/** Drawn again only when its item changes, not when the window moves. */
const Content = memo(function Content({ item, draw }: { item: unknown; draw: (item: unknown) => ReactNode }) {
  return draw(item)
})
