import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { HeldPlace } from '@/app/widgets/paged/held_place'
import { rowKeys, rowsEnd } from '@/app/widgets/paged/row_keys'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { myAccountProvider } from '@/features/people/presentation/my_account'
import { useWatch } from '@/platform/container/react'
import { after } from '@/platform/time/timers'
import type { ShownLiveMessage } from '../../domain/live_line'
import { mayHearChatProvider } from '../../order/presentation/chat_speech'
import { liveRoomProvider, liveStreamProvider } from '../../presentation/live_room'
import { addresses } from '../domain/live_mentions'
import styles from './live_chat.module.css'
import { LiveChatRow } from './live_chat_row'
import { liveChatProvider } from './live_lines'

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
  useLayoutEffect(() => {
    // Whoever says something wants to see it in the list.
    if (waitingId !== undefined) list.current!.scrollTop = list.current!.scrollHeight
  }, [waitingId])
  if (messages.length === 0) return null
  return (
    <>
      {/* A press leaves the focus in the field: if the keyboard closed, the lines would move away under the finger. */}
      <div
        ref={list}
        className={styles.list}
        role="log"
        aria-live="off"
        onPointerDown={event => event.preventDefault()}
        {...rowKeys.end}
      >
        <Lines of={messages}>
          {messages.map(message => (
            <LiveChatRow
              key={message.id}
              message={message}
              place={placeOf(message.author.id)}
              ownUsername={ownUsername}
              acts={isOnStage || isKeeper}
            />
          ))}
        </Lines>
      </div>
      <span className={styles.end} {...rowsEnd} />
      <LastSaid messages={messages} ownUsername={ownUsername} />
    </>
  )
}

/** Whoever reads further up keeps their line under the eye, and under the finger, while others come and go. */
function Lines({ of, children }: { of: readonly ShownLiveMessage[]; children: ReactNode }) {
  const lines = useRef<HTMLDivElement>(null)
  const place = useRef<HeldPlace>(null)
  useLayoutEffect(() => {
    const held = new HeldPlace(lines.current!, 'end')
    place.current = held
    const observer = new ResizeObserver(held.hold)
    for (const each of [lines.current!, lines.current!.parentElement!]) observer.observe(each)
    const stop = held.follow()
    return () => {
      stop()
      observer.disconnect()
    }
  }, [])
  // biome-ignore lint/correctness/useExhaustiveDependencies: those that come and go may be equally high
  useLayoutEffect(() => place.current!.hold(), [of])
  return <div ref={lines}>{children}</div>
}

/** In milliseconds: a screen reader reads a line only if no other has followed in this time. */
const pause = 2_000

interface LastSaidProps {
  messages: readonly ShownLiveMessage[]
  ownUsername: string | undefined
}

/** Has a screen reader read the last line, unless all talk at once. What addresses the member is read at any time. */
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
