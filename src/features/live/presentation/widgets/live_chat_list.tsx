import { useMemo } from 'react'
import { myAccountProvider } from '@/features/people/presentation/my_account'
import { useWatch } from '@/platform/container/react'
import { liveChatProvider, liveMentionUsersProvider } from '../live_lines'
import { liveRoomProvider } from '../live_room'
import styles from './live_chat.module.css'
import { LiveChatRow } from './live_chat_row'

/** What people say, over the picture. It stays at the newest, unless somebody reads further up. */
export function LiveChatList({ streamId }: { streamId: string }) {
  const messages = useWatch(liveChatProvider(streamId))
  const ownUsername = useWatch(myAccountProvider, ({ value }) => value?.username)
  const hostId = useWatch(liveRoomProvider(streamId), ({ value }) => value?.stream.host.id)
  const guests = useWatch(liveRoomProvider(streamId), ({ value }) => value?.stream.guests)
  const users = useWatch(liveMentionUsersProvider(streamId))
  const names = users.map(each => each.username!.toLowerCase()).join()
  // The same people in another order draw no row anew.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the names stand for the users
  const people = useMemo(() => new Map(users.map(each => [each.username!.toLowerCase(), each])), [names])
  const placeOf = (id: string) =>
    id === hostId ? 'host' : guests?.some(each => each.id === id) ? 'guest' : undefined
  if (messages.length === 0) return null
  return (
    <div className={styles.list} role="log">
      <div>
        {messages.map(message => (
          <LiveChatRow
            key={message.id}
            message={message}
            place={placeOf(message.author.id)}
            ownUsername={ownUsername}
            people={people}
          />
        ))}
      </div>
    </div>
  )
}
