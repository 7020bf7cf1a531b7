/*
 * Draws a chat GIF from the app's own bundle and labels it with the translated text under the same
 * key.
 */
import { useTexts } from '@/core/l10n/react'
import type { ChatGif } from '../domain/chat_gif'
import accordion from './gifs/accordion.webp'
import trumpetFestival from './gifs/trumpet-festival.webp'
import { gifTexts } from './message_line'

/**
 * A `ChatGif` without a picture here does not compile.
 */
const files: Record<ChatGif, string> = { accordion, trumpetFestival }

export function ChatGifImage({ gif, className }: { gif: ChatGif; className?: string | undefined }) {
  return <img src={files[gif]} alt={useTexts(gifTexts)[gif]} className={className} />
}
