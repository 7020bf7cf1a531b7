import { useEffect } from 'react'
import { after } from '@/platform/timers'
import { useDialogs } from '../dialogs/use_dialogs'

// The table of emoji is large: only who may pick one loads it.
const load = () => import('./emoji_picker')

/** Opens a sheet of emoji. It stays open for more than one. */
export function useEmojiPicker() {
  const { showAppSheet } = useDialogs()
  // At hand when it is asked for, and out of the way of what comes first.
  useEffect(() => after(1000, () => void load().catch(() => {})), [])
  return async (onEmoji: (emoji: string) => void) => {
    const { EmojiPicker } = await load()
    await showAppSheet(close => <EmojiPicker onEmoji={onEmoji} done={close} />)
  }
}
