import { useEffect, useRef } from 'react'
import { useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { prefersStillness } from '@/platform/screen/motion'
import { quietMoment } from '@/platform/time/quiet_moment'
import { canvasEditingProvider } from '../../words/presentation/live_canvas'
import { reactionsFor } from '../domain/reaction'
import { Flight } from './flight'
import { FlyingPictures, pictureSize } from './flying_pictures'
import { type Burst, type LiveReactions, liveReactionsProvider } from './live_reactions'
import styles from './reactions.module.css'

interface FlyingReactionsProps {
  streamId: string
  isHost?: boolean
}

/** At the right edge of a stream: what all who watch it tap. */
export function FlyingReactions({ streamId, isHost }: FlyingReactionsProps) {
  const canvas = useRef<HTMLCanvasElement>(null)
  const reactions = useWatch(liveReactionsProvider(streamId))
  const isHidden = useWatch(canvasEditingProvider(streamId))
  const isSeen = useLife().isPainted && !isHidden
  useEffect(() => (isSeen ? show(reactions, canvas.current!) : undefined), [reactions, isSeen])
  return <canvas ref={canvas} className={styles.air} data-host={isHost} />
}

/** Shows reactions until the returned function is called. While nothing is in the air, no frame is asked for. */
function show(reactions: LiveReactions, canvas: HTMLCanvasElement) {
  const pen = canvas.getContext('2d')!
  const flight = new Flight(prefersStillness())
  const pictures = new FlyingPictures()
  let frame = 0
  let isOver = false

  const paint = () => {
    const { clientWidth: width, clientHeight: height } = canvas
    const [wide, high] = [Math.round(width * devicePixelRatio), Math.round(height * devicePixelRatio)]
    if (canvas.width !== wide || canvas.height !== high) Object.assign(canvas, { width: wide, height: high })
    pen.setTransform(devicePixelRatio, 0, 0, devicePixelRatio, 0, 0)
    pen.clearRect(0, 0, width, height)
    for (const { reaction, x, y, scale, opacity } of flight.look(width, height)) {
      const size = pictureSize * scale
      pen.globalAlpha = opacity
      pen.drawImage(pictures.of(reaction)!, x - size / 2, y - size / 2, size, size)
    }
    frame = flight.isEmpty ? 0 : requestAnimationFrame(paint)
  }
  const launch = (burst: Burst) => {
    flight.add(burst)
    frame ||= requestAnimationFrame(paint)
  }
  /** For a reaction that is not drawn yet: the member's own waits for its picture, others may be too late by then. */
  const launchLater = async (burst: Burst) => {
    await pictures.prepare(burst.reaction)
    const now = performance.now()
    if (!isOver && (burst.isOwn || burst.startsAt >= now))
      launch({ ...burst, startsAt: Math.max(now, burst.startsAt) })
  }
  // Drawn ahead, or the first tap would wait for the font.
  void quietMoment().then(() => {
    if (!isOver) for (const each of reactionsFor(false)) void pictures.prepare(each)
  })
  const endings = [
    reactions.bursts.listen(burst => {
      if (pictures.of(burst.reaction)) launch(burst)
      else void launchLater(burst)
    }),
    reactions.restarts.listen(() => flight.dropOthers()),
    () => cancelAnimationFrame(frame),
    () => pen.clearRect(0, 0, canvas.width, canvas.height),
  ]
  return () => {
    isOver = true
    for (const end of endings) end()
  }
}
