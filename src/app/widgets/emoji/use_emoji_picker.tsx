import { useEffect } from 'react'
import { after } from '@/platform/timers'
import { useDialogs } from '../dialogs/use_dialogs'
import { late } from '../late/late'
import type { ExtraTab } from './emoji_picker'

// The table of emoji is large: only who may pick one loads it.
const EmojiPicker = late(async () => ({ default: (await import('./emoji_picker')).EmojiPicker }))

/** Opens a sheet of emoji. It stays open for more than one; a tab of the caller's own may close it with an answer. */
export function useEmojiPicker() {
  const { showAppSheet } = useDialogs()
  // At hand when it is asked for, and out of the way of what comes first.
  useEffect(() => after(1000, () => void EmojiPicker.prepare().catch(() => {})), [])
  return <T,>(onEmoji: (emoji: string) => void, extra?: (close: (answer: T) => void) => ExtraTab) =>
    showAppSheet<T>(close => <EmojiPicker onEmoji={onEmoji} done={close} extra={extra?.(close)} />)
}
