import { useDialogs } from '../dialogs/use_dialogs'

/** Opens a sheet of emoji. It stays open for more than one. */
export function useEmojiPicker() {
  const { showAppSheet } = useDialogs()
  return async (onEmoji: (emoji: string) => void) => {
    // The table of emoji is large: only who picks one loads it.
    const { EmojiPicker } = await import('./emoji_picker')
    await showAppSheet(close => <EmojiPicker onEmoji={onEmoji} done={close} />)
  }
}
