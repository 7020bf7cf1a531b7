import { type ReactNode, type Ref, type RefObject, useImperativeHandle, useRef } from 'react'
import type { Paged } from '@/core/network/page'
import type { PagedController } from '@/core/paging/paged_controller'
import { useOpened } from '@/core/values/use_opened'
import type { Loaded } from '@/platform/container/container'
import { prefersStillness } from '@/platform/screen/motion'
import { SkeletonRows } from '../skeleton/skeleton'
import { ErrorRetry } from '../states/states'
import type { ListStart } from './held_place'
import { ListRest } from './list_rest'
import { LoadMore } from './load_more'
import styles from './paged.module.css'
import { PullToRefresh } from './pull_to_refresh'
import { Rows } from './rows'
import { useRowsAtRest } from './rows_at_rest'

/** In pixels: how much of the list is still below the screen when more is asked for. */
const ahead = 800

/** One end of a list: what is left there, and how to get it. */
interface ListEnd {
  readonly nextCursor?: string | undefined
  readonly loadMoreError?: unknown
  readonly loadMore: () => unknown
  readonly retryMore: () => unknown
}

interface PagedViewProps<T> {
  state: Loaded<Paged<T>>
  /** Without `retry`, a first page that fails is only told of. */
  controller: Pick<
    PagedController<T>,
    'keyOf' | 'loadMore' | 'look' | 'readSince' | 'refresh' | 'retryMore'
  > &
    Partial<Pick<PagedController<T>, 'retry'>>
  /** The same function each time spares the rows that are there from being drawn again. */
  row: (item: T) => ReactNode
  /** Where the list opens; see `Rows`. */
  start?: ListStart
  /** How the list goes on above its first row, if it does. */
  above?: ListEnd | undefined
  /** Items side by side in one row: more than one makes a grid of equal cells. */
  columns?: number
  /** Shown when the list is complete and has no rows. */
  empty: ReactNode
  /** Shown while the first page loads. */
  loading?: ReactNode
  /** Said when the service knows of no such list. */
  notFoundText?: string
  /** Scrolls with the rows. */
  header?: ReactNode
  /** For whoever uses keys; see `rowKeys`. */
  isOneStop?: boolean
  /** Refreshes more than the list itself. */
  onRefresh?: () => Promise<unknown>
  ref?: Ref<PagedViewHandle>
}

export interface PagedViewHandle {
  scrollToTop(): void
}

/** A whole list of the service: it loads more near its end, refreshes by a pull, and tells when something fails. */
export function PagedView<T>({ header, isOneStop, onRefresh, ref, ...list }: PagedViewProps<T>) {
  const scroller = useRef<HTMLDivElement>(null)
  useImperativeHandle(ref, () => ({
    scrollToTop() {
      const box = scroller.current!
      // A smooth ride through a long list would build all its rows: it jumps, and rides only the last bit.
      box.scrollTop = Math.min(box.scrollTop, 2 * box.clientHeight)
      box.scrollTo({ top: 0, behavior: prefersStillness() ? 'instant' : 'smooth' })
    },
  }))
  return (
    <PullToRefresh
      refresh={onRefresh ?? (() => list.controller.refresh())}
      scroller={scroller}
      isOneStop={isOneStop}
    >
      {header}
      <PagedRows {...list} scroller={scroller} />
    </PullToRefresh>
  )
}

interface PagedRowsProps<T> extends Omit<PagedViewProps<T>, 'header' | 'isOneStop' | 'onRefresh' | 'ref'> {
  scroller: RefObject<HTMLDivElement | null>
}

/** The same list in a page that scrolls as a whole. It must be the last thing in its scroller. */
export function PagedRows<T>({
  state,
  controller,
  row,
  empty,
  loading,
  notFoundText,
  scroller,
  above,
  ...layout
}: PagedRowsProps<T>) {
  const { value, error, busy } = state
  useOpened(controller)
  useRowsAtRest(scroller, value, view => controller.look(view))
  if (!value && busy) return loading ?? <SkeletonRows count={7} />
  if (!value)
    return (
      <div className={styles.fill}>
        <ErrorRetry
          error={error}
          {...(notFoundText !== undefined && { notFoundText })}
          {...(controller.retry && { onRetry: () => controller.retry!() })}
        />
      </div>
    )
  const { items, nextCursor, loadMoreError } = value
  const below: ListEnd = {
    nextCursor,
    loadMoreError,
    loadMore: () => controller.loadMore(),
    retryMore: () => controller.retryMore(),
  }
  if (items.length === 0 && (loadMoreError !== undefined || nextCursor === undefined))
    return <div className={styles.fill}>{loadMoreError === undefined ? empty : <Rest {...below} />}</div>
  return (
    <>
      {above && <LoadMore onEnd={above.loadMore} within={ahead} shown={value} />}
      {above && <Rest {...above} />}
      <Rows items={items} keyOf={controller.keyOf} row={row} {...layout} />
      <Rest {...below} />
      <LoadMore onEnd={below.loadMore} within={ahead} shown={value} />
    </>
  )
}

const Rest = ({ nextCursor, loadMoreError, retryMore }: ListEnd) => (
  <ListRest hasMore={nextCursor !== undefined} error={loadMoreError} retry={retryMore} />
)
