/*
 * Draws the frame over a picture that is being cropped and lets its handles reshape it. During a
 * drag only the inline inset of the frame changes, in pixels measured from where the frame lay
 * when the finger went down. When the drag ends, those pixels are converted through the region
 * that zoom shows into parts of the whole picture, and only then does the caller hear of the new
 * piece.
 */
import { useEffect, useEffectEvent, useRef } from 'react'
import type { Zoom } from '@/app/widgets/zoom_view/zoom'
import type { PhotoCrop } from '@/platform/photos/photo_edit'
import { followGesture } from '@/platform/touch/gestures'
import styles from './crop_frame.module.css'

interface CropFrameProps {
  /** How the picture below the frame is moved and enlarged. */
  zoom: Zoom
  hasHandles: boolean
  reframe: (piece: PhotoCrop) => void
}

/** Where a handle is: −1 at the left or the top, 1 at the right or the bottom, 0 in between. */
const handles = [-1, 0, 1].flatMap(x => [-1, 0, 1].map(y => [x, y] as const)).filter(([x, y]) => x || y)

/** In pixels: a frame that fingers can still hold. */
const leastSide = 64

/** The frame over a picture that is being cropped. Its handles give it another form. */
export function CropFrame({ zoom, hasHandles, reframe }: CropFrameProps) {
  const frame = useRef<HTMLDivElement>(null)
  // An effect event calls the newest reframe without being a dependency, so a render with a new
  // callback doesn't detach the gestures in the middle of a drag.
  const tell = useEffectEvent(reframe)

  useEffect(() => {
    if (!hasHandles) return undefined
    const element = frame.current!
    // The elements come in document order, which is the order of the handles array, so the index
    // pairs them. Another i element inside the frame would shift the pairs.
    const stops = [...element.querySelectorAll('i')].map((handle, i) =>
      followHandle(element, handle, handles[i]!, zoom, tell),
    )
    return () => {
      for (const stop of stops) stop()
    }
  }, [hasHandles, zoom])

  return (
    <div ref={frame} className={styles.frame}>
      {hasHandles && handles.map(([x, y]) => <i key={`${x} ${y}`} data-x={x} data-y={y} />)}
    </div>
  )
}

function followHandle(
  frame: HTMLElement,
  handle: HTMLElement,
  [x, y]: readonly [number, number],
  zoom: Zoom,
  tell: (piece: PhotoCrop) => void,
) {
  let first = { x: 0, y: 0 }
  let box = { width: 0, height: 0 }
  let room = { left: 0, top: 0, right: 0, bottom: 0 }
  let cut = room
  return followGesture(handle, {
    fits: () => true,
    stopsScrolling: true,
    ready: finger => {
      first = { x: finger.clientX, y: finger.clientY }
      box = frame.getBoundingClientRect()
      room = roomAround(frame, zoom.region)
      cut = { left: 0, top: 0, right: box.width, bottom: box.height }
    },
    move: ([finger]) => {
      const [dx, dy] = [finger.clientX - first.x, finger.clientY - first.y]
      // Sides are measured from the old left top corner. In a box 300 wide, a left handle dragged
      // by 280 stops at 236, which leaves 64.
      cut = {
        left: x < 0 ? between(room.left, dx, box.width - leastSide) : 0,
        top: y < 0 ? between(room.top, dy, box.height - leastSide) : 0,
        right: x > 0 ? between(leastSide, box.width + dx, room.right) : box.width,
        bottom: y > 0 ? between(leastSide, box.height + dy, room.bottom) : box.height,
      }
      frame.style.inset = `${cut.top}px ${box.width - cut.right}px ${box.height - cut.bottom}px ${cut.left}px`
    },
    end: () => {
      // Without a move there is no inset, so a mere tap reports nothing. Clearing it gives the
      // place of the frame back to the stylesheet.
      if (!frame.style.inset) return
      frame.style.inset = ''
      const { left, top, width, height } = zoom.region
      // With a region from 0.2, 0.5 wide, and a box of 300, a cut at 60 gives 0.2 + 0.2 × 0.5 =
      // 0.3 as the left side.
      tell({
        left: Math.max(0, left + (cut.left / box.width) * width),
        top: Math.max(0, top + (cut.top / box.height) * height),
        width: Math.min(1, ((cut.right - cut.left) / box.width) * width),
        height: Math.min(1, ((cut.bottom - cut.top) / box.height) * height),
      })
    },
  })
}

/** How far the frame may reach: neither out of the picture nor off the screen. */
function roomAround(frame: HTMLElement, { left, top, width, height }: PhotoCrop) {
  const box = frame.getBoundingClientRect()
  const area = frame.parentElement!.parentElement!.getBoundingClientRect()
  // The nearer limit wins on each side. A region from 0.2, 0.5 wide, in a box of 300 lets the left
  // side go to −120 and the right one to 480, unless the area ends sooner.
  return {
    left: Math.max((-left / width) * box.width, area.left - box.left),
    top: Math.max((-top / height) * box.height, area.top - box.top),
    right: Math.min(((1 - left) / width) * box.width, area.right - box.left),
    bottom: Math.min(((1 - top) / height) * box.height, area.bottom - box.top),
  }
}

const between = (least: number, value: number, most: number) => Math.max(least, Math.min(most, value))
