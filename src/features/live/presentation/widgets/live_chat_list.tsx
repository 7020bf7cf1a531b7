import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { myAccountProvider } from '@/features/people/presentation/my_account'
import { useWatch } from '@/platform/container/react'
import { after } from '@/platform/timers'
import type { ShownLiveMessage } from '../../domain/live_line'
import { addresses } from '../../domain/live_mentions'
import { liveChatProvider } from '../live_lines'
import { liveRoomProvider, liveStreamProvider } from '../live_room'
import { mayHearChatProvider } from '../speech/chat_speech'
import styles from './live_chat.module.css'
import { LiveChatRow } from './live_chat_row'

/** What people say, over the picture. It stays at the newest, unless somebody reads further up. */
export function LiveChatList({ streamId }: { streamId: string }) {
  const messages = useWatch(liveChatProvider(streamId))
  const ownUsername = useWatch(myAccountProvider, ({ value }) => value?.username)
  const hostId = useWatch(liveStreamProvider(streamId), stream => stream?.host.id)
  const guests = useWatch(liveStreamProvider(streamId), stream => stream?.guests)
  const isOnStage = useWatch(mayHearChatProvider(streamId))
  const isKeeper = useWatch(liveRoomProvider(streamId), ({ value }) => value?.canModerateChat === true)
  const placeOf = (id: string) =>
    id === hostId ? 'host' : guests?.some(each => each.id === id) ? 'guest' : undefined
  const list = useRef<HTMLDivElement>(null)
  const waitingId = messages.findLast(each => each.delivery === 'sending')?.id
  useEffect(() => {
    // Whoever says something wants to see it there.
    if (waitingId !== undefined) list.current!.scrollTop = 0
  }, [waitingId])
  if (messages.length === 0) return null
  return (
    <>
      {/* Whoever writes has the keyboard still: without it, what they press would move away under their finger. */}
      <div
        ref={list}
        className={styles.list}
        role="log"
        aria-live="off"
        onPointerDown={event => event.preventDefault()}
      >
        <div>
          {messages.map(message => (
            <LiveChatRow
              key={message.id}
              message={message}
              place={placeOf(message.author.id)}
              ownUsername={ownUsername}
              acts={isOnStage || isKeeper}
            />
          ))}
        </div>
      </div>
      <LastSaid messages={messages} ownUsername={ownUsername} />
    </>
  )
}

/** In milliseconds: whoever listens to the screen could follow a chat with such pauses. */
const pause = 2_000

interface LastSaidProps {
  messages: readonly ShownLiveMessage[]
  ownUsername: string | undefined
}

/** Read out, unless all talk at once. What is for the member comes at any time. */
function LastSaid({ messages, ownUsername }: LastSaidProps) {
  const last = messages.findLast(({ author }) => author.username !== ownUsername)
  const [said, say] = useState(last)
  const follow = useEffectEvent(() => {
    if (last && addresses(last.text, ownUsername)) return say(last)
    return after(pause, () => say(last))
  })
  const lastId = last?.id
  // biome-ignore lint/correctness/useExhaustiveDependencies: each line begins the pause anew
  useEffect(follow, [lastId])
  return <Spoken isNews>{said && `${said.author.displayName}: ${said.text}`}</Spoken>
}
