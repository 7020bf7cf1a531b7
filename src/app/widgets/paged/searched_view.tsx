import { type ReactNode, useState } from 'react'
import type { Paged } from '@/core/network/page'
import type { PagedController } from '@/core/paging/paged_controller'
import type { ControllerProvider, Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { PagedView } from './paged_view'
import styles from './searched_view.module.css'

interface SearchedViewProps<T> {
  /** What the member has typed; empty for the whole list. */
  text: string
  /** Each text has a list of its own. */
  listOf: (text: string) => ControllerProvider<PagedController<T>, Loaded<Paged<T>>>
  row: (item: T) => ReactNode
  /** Shown when nothing was found for this text. */
  empty: (text: string) => ReactNode
}

/** A list that is searched while somebody types. */
export function SearchedView<T>({ text, listOf, row, empty }: SearchedViewProps<T>) {
  const [shown, show] = useState(text)
  const isLoaded = useWatch(listOf(text), ({ value, busy }) => !!value || !busy)
  if (text !== shown && isLoaded) show(text)

  const list = listOf(shown)
  return (
    <div className={styles.list} inert={text !== shown}>
      <PagedView
        key={shown}
        state={useWatch(list)}
        controller={useOperations(list)}
        row={row}
        empty={empty(shown)}
      />
    </div>
  )
}
