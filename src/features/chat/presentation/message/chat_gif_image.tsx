import { useTexts } from '@/core/l10n/react'
import accordion from '/pictures/gifs/accordion.webp'
import trumpetFestival from '/pictures/gifs/trumpet-festival.webp'
import type { ChatGif } from '../../domain/chat_gif'
import { gifTexts } from './message_line'

const files: Record<ChatGif, string> = { accordion, trumpetFestival }

export function ChatGifImage({ gif, className }: { gif: ChatGif; className?: string | undefined }) {
  return <img src={files[gif]} alt={useTexts(gifTexts)[gif]} className={className} />
}
