/*
 * Lets a host look for people and call them on stage. The trimmed text is part of the key of
 * `stageCandidatesProvider`, which brings the people, while `liveSeatsProvider` knows who is on
 * stage or invited. The sheet and its rows watch the same seats: a tap goes to the operations of
 * that provider, and the row is drawn anew from its value, with no state of its own.
 */
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { SearchField } from '@/app/widgets/fields/search_field'
import { ErrorRetry } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { PeopleSearchResults, useFoundPeople } from '@/features/people/presentation/people_search'
import { UserTile } from '@/features/people/presentation/user_tile'
import { useOperations, useWatch } from '@/platform/container/react'
import { liveSeatsProvider, stageCandidatesProvider } from './live_seats'
import styles from './seats.module.css'

const inviteTexts = texts({
  en: {
    title: 'Invite on air',
    explanation:
      'People you follow each other with get a notification even if they are not watching. Invite a viewer from the chat or the viewer list.',
    hint: 'Search by name',
    nobody: 'Nobody you follow each other with yet. You can invite viewers of the stream.',
    onAir: 'On air',
    withdraw: 'Withdraw',
    invite: 'Invite',
  },
  ru: {
    title: 'Пригласить в эфир',
    explanation:
      'Взаимные подписчики получат уведомление, даже если не смотрят эфир. Зрителя можно пригласить из чата или списка зрителей.',
    hint: 'Найти по имени',
    nobody: 'Взаимных подписчиков пока нет. Можно пригласить зрителей эфира.',
    onAir: 'В эфире',
    withdraw: 'Отозвать',
    invite: 'Пригласить',
  },
})

/** Calls people on stage, also those who are not watching. */
export function CallOnStageSheet({ streamId }: { streamId: string }) {
  const t = useTexts(inviteTexts)
  const [typed, type] = useState('')
  // ' ann ' and 'ann' are one search, since the key is made after trimming. Spaces alone count as
  // an empty query, for which `nobody` is passed on; a real query passes no such text.
  const query = typed.trim()
  // The error is shown only if there is no value and nothing is loading. With a list already at
  // hand, a failure does not put the retry above the people.
  const seats = useWatch(liveSeatsProvider(streamId))
  const { refresh } = useOperations(liveSeatsProvider(streamId))
  return (
    <>
      <AppSheetHeader title={t.title} />
      <p className={styles.explanation}>{t.explanation}</p>
      <div className={styles.search}>
        <SearchField hint={t.hint} value={typed} onChanged={type} />
      </div>
      <div className={styles.list}>
        {/* Without the host's list of the stage, nobody can be invited. */}
        {!seats.value && seats.error !== undefined && !seats.busy && (
          <ErrorRetry error={seats.error} onRetry={refresh} />
        )}
        <PeopleSearchResults
          query={query}
          {...useFoundPeople(stageCandidatesProvider({ streamId, query }))}
          empty={query === '' ? t.nobody : undefined}
          row={user => (
            <UserTile key={user.id} user={user} trailing={<Standing streamId={streamId} user={user} />} />
          )}
        />
      </div>
    </>
  )
}

function Standing({ streamId, user }: { streamId: string; user: UserSummary }) {
  const t = useTexts(inviteTexts)
  const { value } = useWatch(liveSeatsProvider(streamId))
  const seats = useOperations(liveSeatsProvider(streamId))
  // Gives undefined while the seats are not loaded, which is falsy, so the row then falls through
  // to the invite button.
  const isIn = (people: readonly UserSummary[] | undefined) => people?.some(({ id }) => id === user.id)
  // Checked before the invitations: somebody in both lists is shown as on air and cannot be
  // withdrawn here.
  if (isIn(value?.guests)) return <span className={styles.onAir}>{t.onAir}</span>
  if (isIn(value?.invites))
    return (
      <Button kind="text" compact onClick={() => seats.cancelInvitation(user)}>
        {t.withdraw}
      </Button>
    )
  // Disabled without a value, because somebody on air or already invited would look the same as
  // somebody not yet called.
  return (
    <Button compact disabled={!value} onClick={() => seats.invite(user)}>
      {t.invite}
    </Button>
  )
}
