/*
 * Shows the list of follow requests, with a hint when it is empty. `PagedView` gets the state and
 * the operations of `followRequestsProvider` and draws each member through `row`, which puts the
 * accept and decline buttons at the end of a tile.
 */
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import type { UserSummary } from '../domain/user_summary'
import { followRequestsProvider } from './people_lists'
import { RequestDecision } from './request_decision'
import { useRelationActions } from './use_relation_actions'
import { UserTile } from './user_tile'

const requestTexts = texts({
  en: { empty: 'No follow requests. They come in when your account is private' },
  ru: { empty: 'Запросов на подписку нет. Они приходят, когда аккаунт закрыт' },
})

/** Who waits to be let in by a private account. */
export default function RequestsScreen() {
  const t = useTexts(requestTexts)
  return (
    <>
      <TopBar />
      <PagedView
        state={useWatch(followRequestsProvider)}
        controller={useOperations(followRequestsProvider)}
        row={row}
        empty={<EmptyHint text={t.empty} />}
      />
    </>
  )
}

/**
 * Standing outside the screen, this stays the same function at each render. It returns a component
 * instead of calling hooks itself.
 */
const row = (user: UserSummary) => <Request user={user} />

function Request({ user }: { user: UserSummary }) {
  // The actions come from a hook, so each request needs a component of its own, and `running` then
  // belongs to one member.
  return <UserTile user={user} trailing={<RequestDecision {...useRelationActions(user.id)} />} />
}
