import { useEffect, useLayoutEffect, useRef, useState } from 'react'
import { after } from '@/platform/time/timers'
import { followRestingFinger } from '@/platform/touch/gestures'
import styles from './name_bubble.module.css'

/** In milliseconds: so long it can be read once the finger no longer lies on it. */
const lingering = 1_500
/** In pixels: from the button, and from the edges of the screen. */
const gap = 8

interface Named {
  readonly name: string
  readonly button: DOMRect
}

/** Says what a button without words does, or whom a small face shows, to a finger that rests there. */
export function NameBubble() {
  const [named, show] = useState<Named>()
  useEffect(() => {
    let cancel = () => {}
    const stop = followRestingFinger(target => {
      cancel()
      const button = target?.closest<HTMLElement>('button[title]')
      if (button) show({ name: button.title, button: button.getBoundingClientRect() })
      else cancel = after(lingering, () => show(undefined))
      return !!button
    })
    return () => {
      stop()
      cancel()
    }
  }, [])
  return named && <Bubble {...named} />
}

function Bubble({ name, button }: Named) {
  const bubble = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const { style, offsetWidth, offsetHeight, offsetParent } = bubble.current!
    const middle = button.left + button.width / 2 - offsetWidth / 2
    const most = offsetParent!.clientWidth - offsetWidth - gap
    const above = button.top - offsetHeight - gap
    style.left = `${Math.max(gap, Math.min(most, middle))}px`
    style.top = `${above < gap ? button.bottom + gap : above}px`
  }, [button])
  // Whoever listens to the screen has heard it.
  return (
    <div ref={bubble} className={styles.bubble} aria-hidden="true">
      {name}
    </div>
  )
}
