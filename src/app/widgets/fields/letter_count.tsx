import { countLetters } from '@/core/letters'
import styles from './letter_count.module.css'

interface LetterCountProps {
  text: string
  longest: number
  /** Shows the number though the text may be sent. */
  always?: boolean | undefined
}

/** Why a text can't be sent: words that came back beside others may be too long together. */
export function LetterCount({ text, longest, always }: LetterCountProps) {
  // No letter is shorter than one unit of `length`.
  const letters = always || text.length > longest ? countLetters(text) : 0
  const isTooLong = letters > longest
  if (!always && !isTooLong) return null
  return (
    <span className={styles.count} data-long={isTooLong || undefined} aria-hidden={!isTooLong}>
      {letters}/{longest}
    </span>
  )
}
