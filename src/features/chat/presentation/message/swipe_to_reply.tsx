import { Reply } from 'lucide-react'
import { type ReactNode, useEffect, useEffectEvent, useRef, useState } from 'react'
import { followGesture } from '@/platform/touch/gestures'
import { clickUnderFinger } from '@/platform/touch/haptics'
import styles from './swipe_to_reply.module.css'

/** In pixels: who lets go from here on answers. */
const trigger = 56
const farthest = 80

interface SwipeToReplyProps {
  /** Null when nobody can answer: then the finger is not followed. */
  reply: (() => void) | null
  children: ReactNode
}

/** Its content follows a finger that goes sideways, and springs back. React draws nothing again for that. */
export function SwipeToReply({ reply, children }: SwipeToReplyProps) {
  const row = useRef<HTMLDivElement>(null)
  const [side, setSide] = useState<'left' | 'right'>()
  const answer = useEffectEvent(() => reply?.())
  const isPossible = reply !== null
  useEffect(() => {
    if (!isPossible) return undefined
    const element = row.current!
    const content = element.firstElementChild as HTMLElement
    let from = 0
    let shift = 0
    return followGesture(element, {
      fits: (dx, dy) => Math.abs(dx) >= 1.5 * Math.abs(dy),
      ready: finger => {
        from = finger.clientX
        shift = 0
      },
      move([finger]) {
        const before = Math.abs(shift)
        shift = Math.max(-farthest, Math.min(farthest, finger.clientX - from))
        content.style.transform = `translateX(${shift}px)`
        element.style.setProperty('--progress', String(Math.min(1, Math.abs(shift) / trigger)))
        setSide(shift > 0 ? 'left' : 'right')
        if (before < trigger && Math.abs(shift) >= trigger) clickUnderFinger()
      },
      end(lifted) {
        const { transform } = content.style
        if (!transform) return
        content.style.transform = ''
        const back = content.animate(
          { transform: [transform, 'none'] },
          { duration: 180, easing: 'ease-out' },
        )
        void back.finished.then(
          () => setSide(undefined),
          () => {},
        )
        // The browser breaks a touch off to scroll: then nobody has let go.
        if (lifted && Math.abs(shift) >= trigger) answer()
      },
    })
  }, [isPossible])
  return (
    <div ref={row} className={styles.row}>
      {children}
      {side && <Reply size={22} className={styles.mark} data-side={side} aria-hidden="true" />}
    </div>
  )
}
