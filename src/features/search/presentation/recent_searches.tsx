/*
 * Draws the recent searches and opened profiles, or what stands in for them while they load, fail
 * or are empty. It keeps no state: opening, removing and clearing all go to the callbacks, and the
 * rows change when new `visits` come in.
 */
import { Hash, Search } from 'lucide-react'
import { Button } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { ListRow } from '@/app/widgets/rows/list_row'
import { SkeletonRows } from '@/app/widgets/skeleton/skeleton'
import { ErrorRetry } from '@/app/widgets/states/states'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { UserTile } from '@/features/people/presentation/user_tile'
import type { Loaded } from '@/platform/container/container'
import { keyOfVisit, type SearchVisit } from '../domain/search_visit'
import styles from './search_screen.module.css'

const recentTexts = texts({
  en: {
    recent: 'Recent',
    clear: 'Clear',
    none: 'Your searches and opened profiles will appear here',
    remove: 'Remove from recent searches',
  },
  ru: {
    recent: 'Недавние',
    clear: 'Очистить',
    none: 'Здесь появятся ваши поиски и открытые профили',
    remove: 'Убрать из недавних',
  },
})

interface RecentSearchesProps {
  visits: Loaded<readonly SearchVisit[]>
  open: (visit: SearchVisit) => void
  remove: (key: string) => Promise<void>
  clear: () => Promise<void>
  retry: () => void
}

export function RecentSearches({ visits, open, remove, clear, retry }: RecentSearchesProps) {
  const t = useTexts(recentTexts)
  const { value, error } = visits
  // The error takes the whole place only when there is no value. If a list is there, it stays on
  // screen even when an error comes with it.
  if (!value)
    return error === undefined ? <SkeletonRows count={3} /> : <ErrorRetry error={error} onRetry={retry} />
  return (
    <>
      <header className={styles.recent}>
        <h2>{t.recent}</h2>
        {value.length > 0 && (
          <Button kind="text" compact onClick={clear}>
            {t.clear}
          </Button>
        )}
      </header>
      {value.length === 0 && <p className={styles.none}>{t.none}</p>}
      {value.map(visit => {
        // One key serves both React and `remove`. It does not depend on a member's name or on the
        // case of a query, so the row keeps its identity when those change, and two visits with
        // the same key must not be in the list.
        const key = keyOfVisit(visit)
        const onClick = () => open(visit)
        const trailing = (
          <IconButton icon={CloseIcon} size={18} label={t.remove} onClick={() => remove(key)} />
        )
        if (visit.kind === 'person')
          return <UserTile key={key} user={visit.user} trailing={trailing} onClick={onClick} />
        // A query is shown as it was typed, and a hashtag gets its sign only here: the tag `cats`
        // is stored bare and shown as `#cats`.
        const [Icon, title] = visit.kind === 'query' ? [Search, visit.query] : [Hash, `#${visit.tag}`]
        return (
          <ListRow
            key={key}
            icon={<Icon aria-hidden="true" />}
            title={title}
            trailing={trailing}
            onClick={onClick}
          />
        )
      })}
    </>
  )
}
