import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { followSwipe } from '@/platform/navigation/swipe'
import styles from '../../presentation/widgets/live_screen.module.css'
import { keepFocus, LiveChatInput } from './live_chat_input'
import { LiveChatList } from './live_chat_list'

interface LiveChatDockProps {
  streamId: string
  isChatShown: boolean
  showChat: (isShown: boolean) => void
  /** Stands above what people say. */
  banner?: ReactNode
  /** A question to the member. While they write, it is only heard. */
  question?: (isWriting: boolean) => ReactNode
  /** Round buttons beside the chat. */
  actions: ReactNode
  /** The buttons of a guest, in a column of their own. While they write, only the most needed ones stay. */
  guestActions?: (isWriting: boolean) => ReactNode
}

/** The chat at the foot of a stream. A finger that goes sideways over the picture hides it, or brings it back. */
export function LiveChatDock({
  streamId,
  isChatShown,
  showChat,
  banner,
  question,
  actions,
  guestActions,
}: LiveChatDockProps) {
  const dock = useRef<HTMLDivElement>(null)
  const input = useRef<HTMLDivElement>(null)
  const [isTyping, setTyping] = useState(false)
  const swiped = useEffectEvent((isShown: boolean) => showChat(isShown))
  useEffect(() => {
    const words = input.current!
    return followSwipe(dock.current!.closest<HTMLElement>(`.${styles.screen}`)!, {
      // In the input, a swipe chooses among emoji or names, or moves the cursor.
      accepts: ({ target }) => !words.contains(target as Node),
      end: direction => direction && swiped(direction === 'left'),
    })
  }, [])
  return (
    <div ref={dock} className={styles.dock} data-high-controls={isTyping || 'column'}>
      <div className={styles.chat}>
        {banner}
        {question?.(isTyping)}
        {isChatShown && <LiveChatList streamId={streamId} />}
        {/* A hidden chat keeps the place of its input, and what was written there. */}
        <div ref={input} className={styles.input} inert={!isChatShown}>
          <LiveChatInput streamId={streamId} onTyping={setTyping} />
        </div>
      </div>
      <div className={styles.actions} {...keepFocus}>
        {guestActions?.(isTyping)}
      </div>
      {!isTyping && (
        <div className={styles.actions} data-column>
          {actions}
        </div>
      )}
    </div>
  )
}
