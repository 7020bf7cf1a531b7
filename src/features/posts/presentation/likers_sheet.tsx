/*
 * Lists those who like a post or a comment. The id and kind given to the sheet pick the provider,
 * the paged view loads from it, and each entry becomes a row with the actions for that person,
 * except for the member's own.
 */
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Connection } from '@/features/people/domain/relationship'
import { ConnectionTile } from '@/features/people/presentation/connection_tile'
import { useRelationActions } from '@/features/people/presentation/use_relation_actions'
import { UserTile } from '@/features/people/presentation/user_tile'
import { useOperations, useWatch } from '@/platform/container/react'
import { type Likeable, likersProvider } from './likers'

const likersTexts = texts({
  en: { none: 'No likes yet', gone: 'This is no longer here' },
  ru: { none: 'Пока никому не понравилось', gone: 'Этого больше нет' },
})

/**
 * One function for all renders, as it needs nothing from the component.
 */
const row = (liker: Connection) => <Liker {...liker} />

/** Who likes a post, or a comment. */
export default function LikersSheet(liked: { id: string; kind: Likeable }) {
  const t = useTexts(likersTexts)
  const provider = likersProvider(liked)
  return (
    <PagedView
      state={useWatch(provider)}
      controller={useOperations(provider)}
      row={row}
      empty={<EmptyHint text={t.none} />}
      notFoundText={t.gone}
    />
  )
}

function Liker({ user, relationship }: Connection) {
  const myId = useWatch(sessionUserIdProvider)
  const actions = useRelationActions(user.id)
  // Nobody has a relationship to themselves, so this row has no actions. The check follows the
  // hooks, which have to run for each row alike.
  if (user.id === myId) return <UserTile user={user} />
  return <ConnectionTile user={user} relationship={relationship} actions={actions} />
}
