/*
 * Shows a member's followers and followings as two tabs under one search field. What is typed is
 * cleaned once and handed to both tabs, where it becomes part of the key of connectionsProvider,
 * so each text has a list of its own. Rows get their buttons depending on whether the list belongs
 * to the signed-in member.
 */
import { useCallback, useState } from 'react'
import { SearchField } from '@/app/widgets/fields/search_field'
import { SearchedView } from '@/app/widgets/paged/searched_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { TabsView } from '@/app/widgets/tabs/tabs_view'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import type { ConnectionsKind } from '../data/people_repository'
import type { Connection } from '../domain/relationship'
import { ConnectionTile } from './connection_tile'
import styles from './connections_screen.module.css'
import { connectionsProvider } from './people_lists'
import { profileViewProvider } from './profile_view'
import { useRelationActions } from './use_relation_actions'
import { UserName } from './user_name'
import { UserTile } from './user_tile'

const connectionsTexts = texts({
  en: {
    followers: 'Followers',
    following: 'Following',
    hint: '@username or name',
    notFound: 'No one found',
    noFollowers: 'No followers yet',
    noFollowing: 'Not following anyone yet',
  },
  ru: {
    followers: 'Подписчики',
    following: 'Подписки',
    hint: '@username или имя',
    notFound: 'Никого не нашли',
    noFollowers: 'Подписчиков пока нет',
    noFollowing: 'Подписок пока нет',
  },
})

/**
 * Gives the order of the tabs; each kind also serves as the key of its label and of its count in
 * the profile.
 */
const kinds: readonly ConnectionsKind[] = ['followers', 'following']

interface ConnectionsScreenProps {
  userId: string
  kind: ConnectionsKind
}

/** Who follows a member, and whom the member follows. */
export default function ConnectionsScreen({ userId, kind }: ConnectionsScreenProps) {
  const t = useTexts(connectionsTexts)
  const l10n = useLocalizations()
  // Undefined until the profile is there: the title then stays empty and the labels go without
  // counts.
  const { value: profile } = useWatch(profileViewProvider(userId))
  const [typed, type] = useState('')
  const text = typed.trim().replace(/^@/, '')
  return (
    <>
      <TopBar title={profile && <UserName user={profile.user} text={profile.user.username} />} />
      <div className={styles.search}>
        <SearchField hint={t.hint} value={typed} onChanged={type} />
      </div>
      <TabsView
        initial={kind}
        tabs={kinds.map(kind => ({
          name: kind,
          label: profile ? `${t[kind]} ·\u00a0${l10n.formatCompactCount(profile.counts[kind])}` : t[kind],
          content: <ConnectionsList userId={userId} kind={kind} text={text} />,
        }))}
      />
    </>
  )
}

function ConnectionsList({ userId, kind, text }: ConnectionsScreenProps & { text: string }) {
  const t = useTexts(connectionsTexts)
  const myId = useWatch(sessionUserIdProvider)
  // Undefined in somebody else's list, where a row must not offer to unfollow or remove.
  const ownList = userId === myId ? kind : undefined
  // Kept between renders until the account or the kind of list changes. The signed-in member's own
  // row has no buttons, since nobody follows themselves.
  const row = useCallback(
    (connection: Connection) =>
      connection.user.id === myId ? (
        <UserTile user={connection.user} />
      ) : (
        <ConnectionRow {...connection} ownList={ownList} />
      ),
    [myId, ownList],
  )
  // Used while nothing is searched for; a search without results says that no one was found.
  const none = kind === 'followers' ? t.noFollowers : t.noFollowing
  return (
    <SearchedView
      text={text}
      listOf={text => connectionsProvider({ userId, kind, text })}
      row={row}
      empty={text => <EmptyHint text={text === '' ? none : t.notFound} />}
    />
  )
}

/**
 * Separate from the row callback, because a hook may be called in a component but not in a
 * callback.
 */
function ConnectionRow(connection: Connection & { ownList: ConnectionsKind | undefined }) {
  return <ConnectionTile {...connection} actions={useRelationActions(connection.user.id)} />
}
