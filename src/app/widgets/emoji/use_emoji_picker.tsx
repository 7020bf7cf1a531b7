import { useEffect } from 'react'
import { forOneTap } from '@/platform/one_tap'
import { after } from '@/platform/timers'
import { useDialogs } from '../dialogs/use_dialogs'

// The table of emoji is large: only who may pick one loads it.
const load = () => import('./emoji_picker')
const loadForTap = forOneTap(load)

/** Opens a sheet of emoji. It stays open for more than one. */
export function useEmojiPicker() {
  const { showAppSheet } = useDialogs()
  // At hand when it is asked for, and out of the way of what comes first.
  useEffect(() => after(1000, () => void load().catch(() => {})), [])
  return async (onEmoji: (emoji: string) => void) => {
    const loaded = await loadForTap()
    if (!loaded) return
    const { EmojiPicker } = loaded
    await showAppSheet(close => <EmojiPicker onEmoji={onEmoji} done={close} />)
  }
}
