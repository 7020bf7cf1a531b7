import { type CSSProperties, type ReactNode, useEffect, useRef, useState } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './post_caption.module.css'

const captionTexts = texts({
  en: { more: 'More', moreText: 'More of the text', less: 'Less' },
  ru: { more: 'Подробнее', moreText: 'Подробнее: весь текст', less: 'Свернуть' },
})

/** So many letters surely have room on two lines. */
const surelyFits = 40

interface PostCaptionProps {
  /** How many letters there are. */
  length: number
  children: ReactNode
}

/** Two lines, and the rest when asked for. */
export function PostCaption({ length, children }: PostCaptionProps) {
  const t = useTexts(captionTexts)
  const text = useRef<HTMLParagraphElement>(null)
  const [isCut, setIsCut] = useState(false)
  const [isOpen, setIsOpen] = useState(false)
  const mayBeCut = length > surelyFits

  useEffect(() => {
    if (!mayBeCut || isOpen) return
    // It calls when the browser has just laid the page out: to look then costs nothing.
    const observer = new ResizeObserver(([entry]) => {
      const { scrollHeight, clientHeight } = entry!.target
      setIsCut(scrollHeight > clientHeight + 1)
    })
    observer.observe(text.current!)
    return () => observer.disconnect()
  }, [mayBeCut, isOpen])

  return (
    <div
      className={styles.caption}
      data-open={isOpen || undefined}
      style={{ '--button': `${t.more.length}ch` } as CSSProperties}
    >
      <p ref={text}>{children}</p>
      {isCut && (
        <button
          type="button"
          aria-expanded={isOpen}
          // The menu of the post is "More", too.
          aria-label={isOpen ? t.less : t.moreText}
          onClick={() => setIsOpen(!isOpen)}
        >
          {isOpen ? t.less : t.more}
        </button>
      )}
    </div>
  )
}
