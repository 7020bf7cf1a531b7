/*
 * Searches people as the member types and passes the tapped one to `choose`. The typed text is the
 * only state held here; the search provider is derived from it on each render, and its results are
 * filtered before they are listed.
 */
import { useState } from 'react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { SearchField } from '@/app/widgets/fields/search_field'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import type { UserSummary } from '@/features/people/domain/user_summary'
import {
  PeopleSearchResults,
  peopleSearchProvider,
  useFoundPeople,
} from '@/features/people/presentation/people_search'
import { UserTile } from '@/features/people/presentation/user_tile'
import { useWatch } from '@/platform/container/react'
import { purchaseTexts } from './purchase_texts'
import styles from './subscriptions.module.css'

/** The content of a sheet: whom to give Tavo+. */
export function RecipientPicker({ choose }: { choose: (user: UserSummary) => void }) {
  const t = useTexts(purchaseTexts)
  const memberId = useWatch(sessionUserIdProvider)
  const [query, setQuery] = useState('')
  // Trimmed for the search only, so a trailing space starts no other search while the field still
  // shows it.
  const { results, onRetry } = useFoundPeople(peopleSearchProvider(query.trim()))
  // Leaves out the member's own account. It stays undefined while there are no results, so that
  // waiting does not look like an empty list.
  const others = results.value?.filter(({ id }) => id !== memberId)
  return (
    <div className={styles.picker}>
      <AppSheetHeader title={t.recipient} />
      <div className={styles.search}>
        <SearchField hint={t.recipient} value={query} onChanged={setQuery} autoFocus />
      </div>
      <div className={styles.results}>
        <PeopleSearchResults
          query={query}
          results={{ ...results, ...(others && { value: others }) }}
          onRetry={onRetry}
          row={user => <UserTile key={user.id} user={user} onClick={() => choose(user)} />}
          idle={null}
        />
      </div>
    </div>
  )
}
