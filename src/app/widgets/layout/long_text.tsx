import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './long_text.module.css'

const longTextTexts = texts({
  en: { more: 'More', moreText: 'More of the text', less: 'Less' },
  ru: { more: 'Подробнее', moreText: 'Подробнее: весь текст', less: 'Свернуть' },
})

/** So many letters surely have room on one line, also where a member has enlarged them. */
const surelyFits = 10
const mostLines = (words: string) =>
  words.split('\n').reduce((sum, { length }) => sum + 1 + Math.floor(length / surelyFits), 0)

interface LongTextProps {
  words: string
  /** How many lines are shown at first. */
  lines?: number
  /** The words as they are drawn. */
  children?: ReactNode
}

/** A few lines, and the rest when asked for. */
export function LongText({ words, lines = 2, children = words }: LongTextProps) {
  const t = useTexts(longTextTexts)
  const text = useRef<HTMLParagraphElement>(null)
  const [isCut, setIsCut] = useState(false)
  const [isOpen, setIsOpen] = useState(false)
  const mayBeCut = mostLines(words) > lines

  useEffect(() => {
    if (!mayBeCut || isOpen) return
    // The observer calls when the browser has just laid the page out: measuring costs nothing then.
    const observer = new ResizeObserver(([entry]) => {
      const { scrollHeight, clientHeight } = entry!.target
      // The builder of styles takes `:dir` for the language of the page.
      if (entry!.target.matches(':dir(rtl)')) text.current!.style.setProperty('--start', 'right')
      setIsCut(scrollHeight > clientHeight + 1)
    })
    observer.observe(text.current!)
    return () => observer.disconnect()
  }, [mayBeCut, isOpen])

  return (
    <div
      className={styles.text}
      // Not by its style: the button stands where the last line ends.
      dir="auto"
      data-open={isOpen || undefined}
      style={{ '--lines': lines, '--button': `${t.more.length}ch` } as CSSProperties}
    >
      <p ref={text}>{children}</p>
      {isCut && (
        <button
          type="button"
          aria-expanded={isOpen}
          // Another name than "More" for screen readers: the menu of a post is called that, too.
          aria-label={isOpen ? t.less : t.moreText}
          onClick={() => setIsOpen(!isOpen)}
        >
          {isOpen ? t.less : t.more}
        </button>
      )}
    </div>
  )
}
