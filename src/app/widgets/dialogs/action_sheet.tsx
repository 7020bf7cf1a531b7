import type { LucideIcon } from 'lucide-react'
import { ListRow } from '../rows/list_row'

/** One thing to choose, and the value that the choice answers with. */
export interface SheetAction<T> {
  icon: LucideIcon
  label: string
  value: T
  subtitle?: string
  destructive?: boolean
}

interface ActionSheetProps<T> {
  actions: readonly SheetAction<T>[]
  choose: (value: T) => void
}

export function ActionSheet<T>({ actions, choose }: ActionSheetProps<T>) {
  return actions.map(({ icon: Icon, label, value, ...row }) => (
    <ListRow
      key={label}
      {...row}
      title={label}
      icon={<Icon aria-hidden="true" />}
      onClick={() => choose(value)}
    />
  ))
}
