/*
 * Shows the offered reactions as a popup row beside the button that opened it, and holds the texts
 * for their names. Picking one only calls `choose`, and it is the caller who closes the page with
 * the result. A click beside the row dismisses the page without a choice. The place and the number
 * of reactions reach the style sheet as CSS variables.
 */
import { type CSSProperties, useLayoutEffect, useRef } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { usePage } from '@/platform/navigation/use_page'
import type { LiveReaction } from '../domain/reaction'
import { ReactionIcon } from './reaction_icon'
import styles from './reactions.module.css'

/**
 * The type asks for a name for every `LiveReaction` in each language, so a new reaction does not
 * compile until it is named here.
 */
export const reactionTexts = texts<Record<LiveReaction, string>>({
  en: {
    heart: 'Love',
    fire: 'Fire',
    laugh: 'Laugh',
    wow: 'Wow',
    clap: 'Applause',
    romaFlag: 'Roma flag',
    rose: 'Rose',
    coin: 'Coin',
    sparkles: 'Sparkles',
    music: 'Music',
  },
  ru: {
    heart: 'Нравится',
    fire: 'Огонь',
    laugh: 'Смешно',
    wow: 'Удивление',
    clap: 'Аплодисменты',
    romaFlag: 'Ромский флаг',
    rose: 'Роза',
    coin: 'Монетка',
    sparkles: 'Искры',
    music: 'Музыка',
  },
})

export const paletteTexts = texts({
  en: { choose: 'Choose a reaction' },
  ru: { choose: 'Выбрать реакцию' },
})

interface ReactionPaletteProps {
  /** From the upper left corner of its button to the lower right one of the page. */
  place: { readonly right: number; readonly bottom: number }
  offered: readonly LiveReaction[]
  /**
   * Has to be among `offered`: the effect below looks for its pressed button as soon as the
   * palette appears, and throws if there is none.
   */
  current: LiveReaction
  choose: (reaction: LiveReaction) => void
}

/** All reactions in a row above the button. The page below waits. */
export function ReactionPalette({ place, offered, current, choose }: ReactionPaletteProps) {
  const t = useTexts(paletteTexts)
  const names = useTexts(reactionTexts)
  const { nav, page } = usePage()
  const palette = useRef<HTMLDivElement>(null)
  // Runs before the first paint, so the row appears already scrolled to the current reaction. The
  // focus goes to the dialog itself, so that keys and screen readers start inside it and not on
  // the page below.
  useLayoutEffect(() => {
    palette.current!.focus()
    palette
      .current!.querySelector('[aria-pressed="true"]')!
      .scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [])
  // The variables are not in the type of React's styles, hence the cast where they are used.
  const style = { '--right': `${place.right}px`, '--bottom': `${place.bottom}px`, '--count': offered.length }
  return (
    <>
      <button
        type="button"
        className={styles.beside}
        tabIndex={-1}
        aria-hidden
        onClick={() => nav.dismiss(page)}
      />
      <div
        ref={palette}
        className={styles.palette}
        style={style as CSSProperties}
        role="dialog"
        aria-modal
        aria-label={t.choose}
        tabIndex={-1}
      >
        {offered.map(each => (
          <button
            key={each}
            type="button"
            title={names[each]}
            aria-label={names[each]}
            aria-pressed={each === current}
            onClick={() => choose(each)}
          >
            <ReactionIcon reaction={each} />
          </button>
        ))}
      </div>
    </>
  )
}
