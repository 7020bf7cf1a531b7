import { useDialogs } from '../dialogs/use_dialogs'
import { late } from '../late/late'
import type { ExtraTab } from './emoji_picker'

// The table of emoji is large, and in the way of what comes first.
const EmojiPicker = late(async () => ({ default: (await import('./emoji_picker')).EmojiPicker }))

/** Opens a sheet of emoji. It stays open for more than one; a tab of the caller's own may close it with an answer. */
export function useEmojiPicker() {
  const { showAppSheet } = useDialogs()
  return <T,>(onEmoji: (emoji: string) => void, extra?: (close: (answer: T) => void) => ExtraTab) =>
    showAppSheet<T>(close => <EmojiPicker onEmoji={onEmoji} done={() => close()} extra={extra?.(close)} />)
}
