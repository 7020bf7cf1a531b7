/*
 * Draws the current feedback message above the pages and lets the member swipe it away or tap its
 * button. `FeedbackBar` connects the view to the controller, which alone decides how long a
 * message lasts. Hiding only turns `isShown` off: the element stays in the page until a message
 * with another id replaces it, so it has time to fade. That new element also starts without the
 * shift that a swipe left on the old one.
 */
import { useEffect, useLayoutEffect, useRef } from 'react'
import { useOperations, useWatch } from '@/platform/container/react'
import { followSwipe } from '@/platform/navigation/swipe'
import { unasked } from '@/platform/touch/gestures'
import { AbovePages } from '../above_pages/above_pages'
import { Button } from '../button/button'
import styles from './feedback_bar.module.css'
import { type FeedbackMessage, feedbackMessagesProvider } from './feedback_messages'

/** Short messages over whatever screen is open. */
export function FeedbackBar() {
  const { hide } = useOperations(feedbackMessagesProvider)
  return (
    <AbovePages place="message">
      <FeedbackBarView message={useWatch(feedbackMessagesProvider)} hide={hide} />
    </AbovePages>
  )
}

interface FeedbackBarViewProps {
  message: FeedbackMessage | undefined
  hide: () => void
}

export function FeedbackBarView({ message, hide }: FeedbackBarViewProps) {
  // The status is there also while it is empty: screen readers read only what is added to one that they know.
  return (
    <div className={styles.place} role="status">
      {message && <Message key={message.id} {...message} hide={hide} />}
    </div>
  )
}

function Message({ text, action, isShown, hide }: FeedbackMessage & { hide: () => void }) {
  const bar = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => unasked(bar.current), [])
  useEffect(() => {
    const { style, clientWidth } = bar.current!
    // Zero removes the inline value, so that the style sheet decides again.
    const shift = (dx: number) => {
      style.translate = dx ? `${dx}px` : ''
    }
    return followSwipe(bar.current!, {
      start: () => {
        // Without this the bar would trail behind the finger by the length of its transition.
        style.transitionProperty = 'none'
      },
      move: shift,
      // Transitions come back before the last shift, so that the bar glides. On a bar 360 pixels
      // wide, a swipe to the left ends at -360px and hides the message; a swipe without a
      // direction goes back to 0 and hides nothing.
      end: direction => {
        style.transitionProperty = ''
        shift(direction ? clientWidth * (direction === 'left' ? -1 : 1) : 0)
        if (direction) hide()
      },
    })
  }, [hide])

  // Hides first: `run` may show a message of its own, and a later `hide` would take that one away.
  const act = () => {
    hide()
    return action?.run()
  }
  return (
    <div ref={bar} className={styles.bar} data-over={!isShown || undefined}>
      <p>{text}</p>
      {action && (
        <Button kind="text" onClick={act}>
          {action.label}
        </Button>
      )}
    </div>
  )
}
