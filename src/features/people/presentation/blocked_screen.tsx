/*
 * Shows the blocked members as a paged list, with state and operations both taken from
 * blockedProvider. Once an unblock has succeeded through PeopleActions, that provider takes the
 * member off its list, so nothing here has to remove the row.
 */
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import type { UserSummary } from '../domain/user_summary'
import { blockedProvider } from './people_lists'
import { UnblockButton } from './unblock_button'
import { useRelationActions } from './use_relation_actions'
import { UserTile } from './user_tile'

const blockedTexts = texts({
  en: { empty: "You haven't blocked anyone" },
  ru: { empty: 'Вы никого не заблокировали' },
})

/** Whom the member has blocked. */
export default function BlockedScreen() {
  const t = useTexts(blockedTexts)
  return (
    <>
      <TopBar />
      <PagedView
        state={useWatch(blockedProvider)}
        controller={useOperations(blockedProvider)}
        row={row}
        empty={<EmptyHint text={t.empty} />}
      />
    </>
  )
}

/**
 * Defined outside the component, so the list gets the same function on each render.
 */
const row = (user: UserSummary) => <Blocked user={user} />

/**
 * A component of its own because useRelationActions is a hook and needs the id of this one row.
 */
function Blocked({ user }: { user: UserSummary }) {
  return (
    <UserTile user={user} trailing={<UnblockButton user={user} compact {...useRelationActions(user.id)} />} />
  )
}
