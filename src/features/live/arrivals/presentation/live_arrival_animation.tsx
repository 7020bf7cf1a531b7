/*
 * Shows one arrival: the avatar, the name and, with an effect, a painted canvas behind them. The
 * component hands its times and colour to the stylesheet as custom properties, while Artwork
 * drives the canvas itself, frame by frame. Nothing here reports the end or removes the element;
 * whoever renders it does that, by the same timesOf.
 */
import { type CSSProperties, useLayoutEffect, useRef } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { tavoPlusTones } from '@/core/appearance/tavo_plus_color'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { type LiveArrivalEffect, liveArrivalColors } from '@/features/people/domain/live_arrival_effect'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { prefersStillness } from '@/platform/screen/motion'
import { timesOf } from '../domain/live_arrival'
import { paintArrival } from './arrival_artwork'
import styles from './live_arrival.module.css'

const arrivalTexts = texts({
  en: { joined: 'Joined the stream', who: (name: string) => `${name} joined the stream` },
  ru: { joined: 'В эфире', who: name => `${name} в эфире` },
})

interface LiveArrivalAnimationProps {
  user: UserSummary
  /** What a member of Tavo+ has chosen; others just come. */
  effect: LiveArrivalEffect | undefined
}

/** Somebody comes in from the right, stays for a moment, and goes out to the left. */
export function LiveArrivalAnimation({ user, effect }: LiveArrivalAnimationProps) {
  const t = useTexts(arrivalTexts)
  const name = user.username ?? user.displayName
  // Without an effect this gives 320 and 1500, so the way out begins at 1820 ms; with one, 450 and
  // 4000 make it 4450.
  const { way, stay } = timesOf({ ...(effect && { effect }) })
  const style = {
    '--way': `${way}ms`,
    '--out': `${way + stay}ms`,
    '--glow': effect ? tavoPlusTones[liveArrivalColors[effect]].light : 'var(--muted)',
  } as CSSProperties
  return (
    <div className={styles.place} style={style} data-premium={effect && true}>
      <div className={styles.arrival}>
        {effect && <Artwork effect={effect} />}
        <span className={styles.face}>
          <UserAvatar user={user} size={27} />
        </span>
        <div role="img" aria-label={t.who(name)} className={styles.words}>
          <strong>{name}</strong>
          <span>{t.joined}</span>
        </div>
      </div>
    </div>
  )
}

/** In milliseconds: how long the artwork moves. */
const painting = 1_120

/**
 * Moves once and then keeps its last picture. A different effect starts it anew.
 */
function Artwork({ effect }: { effect: LiveArrivalEffect }) {
  const canvas = useRef<HTMLCanvasElement>(null)
  // A layout effect, so the canvas is measured and has its first picture before the browser shows
  // it.
  useLayoutEffect(() => {
    const { clientWidth: width, clientHeight: height } = canvas.current!
    const pen = canvas.current!.getContext('2d')!
    // Setting the size of a canvas resets its context, so the scale has to come after both. From
    // then on the painting is in CSS pixels, while the canvas has as many pixels as the screen.
    canvas.current!.width = width * devicePixelRatio
    canvas.current!.height = height * devicePixelRatio
    pen.scale(devicePixelRatio, devicePixelRatio)
    const glow = tavoPlusTones[liveArrivalColors[effect]].light
    const paint = (progress: number) => paintArrival(pen, effect, { width, height, progress, glow })
    // Those who prefer stillness get the finished picture at once. No frame is requested, so there
    // is nothing to clean up.
    if (prefersStillness()) return paint(1)
    paint(0)
    const start = performance.now()
    let frame = requestAnimationFrame(function next(now) {
      // The time of a frame can lie slightly before start, hence the lower limit of 0. The upper
      // one makes the last picture exactly that of progress 1.
      const progress = Math.min(1, Math.max(0, now - start) / painting)
      paint(progress)
      if (progress < 1) frame = requestAnimationFrame(next)
    })
    // The variable holds the latest request, so this stops the chain wherever it has got to.
    return () => cancelAnimationFrame(frame)
  }, [effect])
  return <canvas ref={canvas} className={styles.artwork} />
}
