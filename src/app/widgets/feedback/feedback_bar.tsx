import { useEffect, useRef } from 'react'
import { useOperations, useWatch } from '@/platform/container/react'
import { followSwipe } from '@/platform/navigation/swipe'
import styles from './feedback_bar.module.css'
import { type FeedbackMessage, feedbackMessagesProvider } from './feedback_messages'

/** Short messages over whatever screen is open. */
export function FeedbackBar() {
  const { hide } = useOperations(feedbackMessagesProvider)
  return <FeedbackBarView message={useWatch(feedbackMessagesProvider)} hide={hide} />
}

interface FeedbackBarViewProps {
  message: FeedbackMessage | undefined
  hide: () => void
}

export function FeedbackBarView({ message, hide }: FeedbackBarViewProps) {
  // Screen readers say what is added to a status that was there before.
  return (
    <div className={styles.place} role="status">
      {message && <Message key={message.id} text={message.text} isShown={message.isShown} hide={hide} />}
    </div>
  )
}

function Message({ text, isShown, hide }: { text: string; isShown: boolean; hide: () => void }) {
  const bar = useRef<HTMLParagraphElement>(null)
  useEffect(() => {
    const { style, clientWidth } = bar.current!
    const shift = (dx: number) => {
      style.translate = dx ? `${dx}px` : ''
    }
    return followSwipe(bar.current!, {
      stopsScrolling: true,
      start: () => {
        style.transitionProperty = 'none'
      },
      move: shift,
      end: direction => {
        style.transitionProperty = ''
        shift(direction ? clientWidth * (direction === 'left' ? -1 : 1) : 0)
        if (direction) hide()
      },
    })
  }, [hide])

  return (
    <p ref={bar} className={styles.bar} data-over={!isShown || undefined}>
      {text}
    </p>
  )
}
