/*
 * Shows the palette as a row of buttons and reports the pressed colour to the caller. It remembers
 * no choice: the colour passed in decides which button counts as pressed.
 */
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './colour_row.module.css'
import { palette } from './palette'

/**
 * Names belong to palette entries by index alone, so both lists must keep the order and length of
 * the palette; otherwise a button is announced with the wrong name or none.
 */
const colourTexts = texts({
  en: {
    colour: 'Color',
    names: [
      'White',
      'Black',
      'Gold',
      'Red',
      'Orange',
      'Yellow',
      'Green',
      'Turquoise',
      'Blue',
      'Purple',
      'Pink',
    ],
  },
  ru: {
    colour: 'Цвет',
    names: [
      'Белый',
      'Чёрный',
      'Золотой',
      'Красный',
      'Оранжевый',
      'Жёлтый',
      'Зелёный',
      'Бирюзовый',
      'Синий',
      'Фиолетовый',
      'Розовый',
    ],
  },
})

interface ColourRowProps {
  /**
   * Compared as a string with the palette entries, so another spelling of the same colour marks no
   * button.
   */
  colour: string
  choose: (colour: string) => void
}

export function ColourRow({ colour, choose }: ColourRowProps) {
  const t = useTexts(colourTexts)
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a border and a size of its own
    <div className={styles.colours} role="group" aria-label={t.colour}>
      {palette.map((each, i) => (
        <button
          key={each}
          type="button"
          aria-label={t.names[i]}
          aria-pressed={each === colour}
          // The field that is being typed in keeps the keyboard.
          onPointerDown={event => event.preventDefault()}
          onClick={() => choose(each)}
          style={{ color: each }}
        />
      ))}
    </div>
  )
}
