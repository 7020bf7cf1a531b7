/*
 * Shows a bundled GIF, either moving as an image or still as a canvas with its first frame.
 * `SentGif` wraps it for messages: where less movement is asked for, it adds a button that flips
 * `moves`, and elsewhere the picture moves from the start.
 */
import { useEffect, useRef, useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { MediaBadge } from '@/features/media/presentation/media_marks'
import { drawFirstFrame } from '@/platform/pictures/first_frame'
import { prefersStillness } from '@/platform/screen/motion'
import accordion from '/pictures/gifs/accordion.webp'
import trumpetFestival from '/pictures/gifs/trumpet-festival.webp'
import type { ChatGif } from '../../domain/chat_gif'
import styles from './chat_gif_image.module.css'
import { gifTexts } from './message_line'

/**
 * The Record type makes the compiler ask for a picture for each `ChatGif`.
 */
const files: Record<ChatGif, string> = { accordion, trumpetFestival }

interface ChatGifImageProps {
  gif: ChatGif
  moves?: boolean
}

/** It stands still for who asked for less movement. */
export function ChatGifImage({ gif, moves = !prefersStillness() }: ChatGifImageProps) {
  const name = useTexts(gifTexts)[gif]
  const still = useRef<HTMLCanvasElement>(null)
  const [isMissing, setIsMissing] = useState(false)
  // Once the first frame has failed, this stays false while the component is mounted, and the
  // plain image stands in for the canvas.
  const isStill = !(moves || isMissing)
  // Effects run after the canvas is mounted, so the ref is set whenever `isStill` holds. Going
  // from moving back to still mounts a new, blank canvas, and the changed `isStill` draws on it
  // again.
  useEffect(() => {
    if (isStill) drawFirstFrame(still.current!, files[gif]).catch(() => setIsMissing(true))
  }, [isStill, gif])
  if (isStill) return <canvas ref={still} className={styles.picture} role="img" aria-label={name} />
  return <img src={files[gif]} alt={name} className={styles.picture} />
}

/** In a message: where it stands still, a press sets it in motion, and the next one stops it. */
export function SentGif({ gif }: { gif: ChatGif }) {
  const [moves, setMoves] = useState(false)
  if (!prefersStillness())
    return (
      <div className={styles.sent}>
        <ChatGifImage gif={gif} />
      </div>
    )
  return (
    <button type="button" className={styles.sent} aria-pressed={moves} onClick={() => setMoves(!moves)}>
      <ChatGifImage gif={gif} moves={moves} />
      {!moves && (
        <span className={styles.mark}>
          <MediaBadge label="GIF" />
        </span>
      )}
    </button>
  )
}
