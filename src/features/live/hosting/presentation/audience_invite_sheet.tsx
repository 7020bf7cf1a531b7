/*
 * Finds people by name and invites them to watch one stream. The typed text, once trimmed, chooses
 * the search provider, and its results become rows with a button each. What became of each
 * invitation is kept here by user id, apart from the results, so it survives a new search but not
 * the closing of the sheet.
 */
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { SearchField } from '@/app/widgets/fields/search_field'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import {
  PeopleSearchResults,
  peopleSearchProvider,
  useFoundPeople,
} from '@/features/people/presentation/people_search'
import { UserTile } from '@/features/people/presentation/user_tile'
import { useScope } from '@/platform/container/react'
import { hostingRepositoryProvider } from '../data/hosting_repository'
import styles from './live_host.module.css'

const inviteTexts = texts({
  en: { title: 'Invite viewers', hint: 'Search by name', invite: 'Invite', invited: 'Invited' },
  ru: { title: 'Пригласить зрителей', hint: 'Найти по имени', invite: 'Пригласить', invited: 'Приглашён' },
})

/** Lets people into a private stream. */
export function AudienceInviteSheet({ streamId }: { streamId: string }) {
  const t = useTexts(inviteTexts)
  const scope = useScope()
  const [typed, type] = useState('')
  // Somebody without an entry can be invited. Both states disable the button, but only `invited`
  // changes its label.
  const [asked, setAsked] = useState<Readonly<Record<string, 'inviting' | 'invited' | undefined>>>({})
  // Spaces at the ends start no new search: "Ann" and "Ann " share one provider.
  const query = typed.trim()
  const invite = async (userId: string) => {
    // Builds on the latest record, because several invitations can be under way at once and must
    // not overwrite each other's state.
    const become = (state?: 'inviting' | 'invited') => setAsked(all => ({ ...all, [userId]: state }))
    become('inviting')
    try {
      await scope.read(hostingRepositoryProvider).inviteToWatch(streamId, userId)
      become('invited')
    } catch (error) {
      // Clears the entry so that the button works again. The error still goes on to whoever called
      // `invite`.
      become()
      throw error
    }
  }
  return (
    <>
      <AppSheetHeader title={t.title} />
      <div className={styles.search}>
        <SearchField hint={t.hint} value={typed} onChanged={type} />
      </div>
      <div className={styles.results}>
        <PeopleSearchResults
          query={query}
          {...useFoundPeople(peopleSearchProvider(query))}
          idle={null}
          row={user => (
            <UserTile
              key={user.id}
              user={user}
              trailing={
                <Button kind="text" disabled={asked[user.id] !== undefined} onClick={() => invite(user.id)}>
                  {asked[user.id] === 'invited' ? t.invited : t.invite}
                </Button>
              }
            />
          )}
        />
      </div>
    </>
  )
}
