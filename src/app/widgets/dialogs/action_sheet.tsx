import type { LucideIcon } from 'lucide-react'
import { usePage } from '@/platform/navigation/use_page'
import { ListRow } from '../rows/list_row'

/** One thing to choose, and the value that the choice answers with. */
export interface SheetAction<T> {
  icon: LucideIcon
  label: string
  value: T
  subtitle?: string
  destructive?: boolean
  /** This choice is in force now. */
  current?: boolean
  /** The action is shown, but impossible now. */
  disabled?: boolean
}

interface ActionSheetProps<T> {
  actions: readonly SheetAction<T>[]
  choose: (value: T) => void
}

/** A list without a visible heading. `name` is for members who can't see which button has opened it. */
export function ActionSheet<T>({ name, ...list }: ActionSheetProps<T> & { name: string }) {
  const { page } = usePage()
  return (
    <>
      <span id={page.titleId} hidden>
        {name}
      </span>
      <ActionList {...list} />
    </>
  )
}

export function ActionList<T>({ actions, choose }: ActionSheetProps<T>) {
  return actions.map(({ icon: Icon, label, value, ...row }) => (
    <ListRow
      key={label}
      {...row}
      title={label}
      icon={<Icon color={row.current ? 'var(--accent)' : 'currentColor'} aria-hidden="true" />}
      onClick={() => choose(value)}
    />
  ))
}
