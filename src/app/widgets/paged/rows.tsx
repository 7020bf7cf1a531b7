import {
  type CSSProperties,
  memo,
  type ReactNode,
  useCallback,
  useLayoutEffect,
  useMemo,
  useRef,
  useState,
} from 'react'
import { HeldPlace, type ListStart } from './held_place'
import { MovedRows } from './moved_rows'
import styles from './paged.module.css'
import { RowSizes } from './row_window'

interface RowsProps<T> {
  items: readonly T[]
  /** The same function each time, as `row` should be. */
  keyOf: (item: T) => string
  row: (item: T) => ReactNode
  start?: ListStart
  /** More than one make a grid of equal cells. */
  columns?: number
}

/**
 * Rows of any size, of which only those near the visible part are in the page. These are the rules:
 *
 * - They lie in the normal flow, directly in the element that scrolls. Beside them there may be others.
 * - Whatever comes, goes or changes its size above the line under the eye, also before it was ever measured, that line
 *   stays. Only who is at the top of a list that opens there sees what comes above.
 * - Who is at the end of a list that opens there stays at the end, also when the keyboard takes half of the screen.
 * - Rows that move all the same take no press at first.
 * - Where a list opens is asked once; another list needs another `key`.
 */
export function Rows<T>({ items, keyOf, row, start = 'top', columns = 1 }: RowsProps<T>) {
  const [sizes] = useState(() => new RowSizes(columns))
  const keys = useMemo(() => items.map(keyOf), [items, keyOf])
  const [shown, setShown] = useState(() => sizes.carryOver(undefined, keys, placeOf(start, keys)))
  if (shown.keys !== keys) setShown(sizes.carryOver(shown, keys, placeOf(start, keys)))

  const list = useRef<HTMLUListElement>(null)
  const place = useRef<HeldPlace>(null)
  const moved = useRef<MovedRows>(null)
  const follow = useRef(() => {})
  const look = useRef(() => {})
  useLayoutEffect(() => {
    look.current = () => moved.current!.look(sizes.places(shown))
    follow.current = () => {
      const size = list.current!.parentElement!.clientHeight
      setShown(sizes.next(shown, { start: place.current!.offset, size }))
    }
  })

  // When an observer tells of a size, the layout is done, and measuring costs nothing.
  const [observer] = useState(
    () =>
      new ResizeObserver(changes => {
        for (const { target, borderBoxSize } of changes) {
          const key = rowKeys.get(target)
          if (key !== undefined) sizes.set(key, borderBoxSize[0]!.blockSize)
        }
        moved.current!.hold()
        look.current()
        follow.current()
      }),
  )
  const opening = useRef(start)
  useLayoutEffect(() => {
    const rows = list.current!
    const box = rows.parentElement!
    const held = new HeldPlace(rows, opening.current)
    place.current = held
    const { current } = opening
    if (typeof current === 'object')
      for (const each of rows.children) if (rowKeys.get(each) === current.key) held.open(each as HTMLElement)

    const stop = held.follow()
    moved.current = new MovedRows(held)
    const scrolled = () => {
      moved.current!.scrolled()
      follow.current()
    }
    box.addEventListener('scroll', scrolled, { passive: true })
    const { firstElementChild: before, lastElementChild: after } = rows
    for (const each of [box, ...box.children, before!, after!]) observer.observe(each)
    // What comes above the list later, and goes, moves it, too.
    const neighbours = new MutationObserver(changes => {
      for (const { addedNodes } of changes)
        for (const each of addedNodes) if (each instanceof Element) observer.observe(each)
      observer.observe(before!)
      // At once: where the member scrolls, the browser tells of that first, and the rows would count as lying here.
      if (rows.checkVisibility()) moved.current!.hold()
    })
    neighbours.observe(box, { childList: true })
    return () => {
      stop()
      neighbours.disconnect()
      box.removeEventListener('scroll', scrolled)
      observer.disconnect()
    }
  }, [observer])
  // biome-ignore lint/correctness/useExhaustiveDependencies: other rows may move those in view.
  useLayoutEffect(() => {
    // Behind another page, to measure would lay out what nobody sees: the observer tells when it comes back.
    if (list.current!.checkVisibility()) {
      moved.current!.hold()
      // Others fill the screen at once: the observer tells of the first ones only when these stand there alone.
      const { keys, first, end } = shown
      if (keys.slice(first, end).every(key => sizes.get(key) === undefined)) {
        for (const each of list.current!.children) {
          const key = rowKeys.get(each)
          if (key !== undefined) sizes.set(key, each.getBoundingClientRect().height)
        }
        follow.current()
      }
    }
    // The observer tells of it once more: room that comes in place of as much would keep its rows out of the page.
    const before = list.current!.firstElementChild!
    observer.unobserve(before)
    observer.observe(before)
  }, [shown, observer])

  const isGrid = columns > 1
  const gridTemplateColumns = `repeat(${columns}, minmax(0, 1fr))`
  return (
    <ul
      ref={list}
      className={isGrid ? `${styles.rows} ${styles.grid}` : styles.rows}
      style={isGrid ? { gridTemplateColumns } : undefined}
    >
      <li className={styles.gap} style={{ height: shown.before }} aria-hidden="true" />
      {items.slice(shown.first, shown.end).map((item, i) => {
        const place = shown.first + i
        return (
          <Row
            key={keys[place]}
            name={keys[place]!}
            place={place}
            count={items.length}
            sizes={sizes}
            observer={observer}
            item={item}
            draw={row as (item: unknown) => ReactNode}
          />
        )
      })}
      <li className={styles.gap} style={{ height: shown.after }} aria-hidden="true" />
    </ul>
  )
}

const placeOf = (start: ListStart, keys: readonly string[]) => {
  if (start === 'top') return 0
  return start === 'end' ? keys.length : keys.indexOf(start.key)
}

const rowKeys = new WeakMap<Element, string>()

interface RowProps {
  name: string
  place: number
  count: number
  sizes: RowSizes
  observer: ResizeObserver
  item: unknown
  draw: (item: unknown) => ReactNode
}

const Row = memo(function Row({ name, place, count, sizes, observer, item, draw }: RowProps) {
  // For a row whose content has to load again: its style sheet can keep the room free.
  const [lastHeight] = useState(() => sizes.get(name))
  const watch = useCallback(
    (element: HTMLLIElement) => {
      rowKeys.set(element, name)
      observer.observe(element)
      return () => observer.unobserve(element)
    },
    [name, observer],
  )
  return (
    <li
      ref={watch}
      className={styles.row}
      style={lastHeight === undefined ? undefined : ({ '--last-height': `${lastHeight}px` } as CSSProperties)}
      aria-posinset={place + 1}
      aria-setsize={count}
    >
      <Content item={item} draw={draw} />
    </li>
  )
})

/** Drawn again only when its item changes, not when others come or go. */
const Content = memo(function Content({ item, draw }: Pick<RowProps, 'item' | 'draw'>) {
  return draw(item)
})
