import { memo, type ReactNode, type RefObject, useLayoutEffect, useState } from 'react'
import { Virtualizer } from 'virtua'

interface RowsProps<T> {
  items: readonly T[]
  keyOf: (item: T) => string
  row: (item: T) => ReactNode
  scroller: RefObject<HTMLElement | null>
  /** What lies above the rows in the scroller. */
  header: RefObject<HTMLElement | null>
}

/** Only the rows near the visible part are in the page. */
export function Rows<T>({ items, keyOf, row, scroller, header }: RowsProps<T>) {
  return (
    <Virtualizer as="ul" item="li" data={items} scrollRef={scroller} startMargin={useHeight(header)}>
      {item => <Row key={keyOf(item)} item={item} draw={row as (item: unknown) => ReactNode} />}
    </Virtualizer>
  )
}

const Row = memo(function Row({ item, draw }: { item: unknown; draw: (item: unknown) => ReactNode }) {
  return draw(item)
})

function useHeight(box: RefObject<HTMLElement | null>) {
  const [height, setHeight] = useState(0)
  useLayoutEffect(() => {
    const observer = new ResizeObserver(([now]) => setHeight(now!.borderBoxSize[0]!.blockSize))
    observer.observe(box.current!)
    return () => observer.disconnect()
  }, [box])
  return height
}
