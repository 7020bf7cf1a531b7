import { isEmoji } from '@/core/typography/app_emoji'

const most = 6
/** A longer text can't be just six emoji, so its signs need not be counted. */
const longest = 120

let segmenter: Intl.Segmenter | undefined

/** A few emoji and nothing else: they are shown twice as large. */
export function isBigEmojiText(text: string): boolean {
  if (text.length > longest) return false
  segmenter ??= new Intl.Segmenter()
  const signs = Array.from(segmenter.segment(text), ({ segment }) => segment.trim()).filter(Boolean)
  return signs.length > 0 && signs.length <= most && signs.every(isEmoji)
}
