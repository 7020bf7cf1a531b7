/*
 * Edits one text in two places: a field over the picture takes the words, and a row of controls
 * sets alignment, ground, size and colour. The text itself lives with the caller: both components
 * send changes through `write` and show whatever `text` they get next. The field takes its
 * measures from `lettering` and its colours from the palette functions, which the painting on the
 * canvas uses too, so a change to either reaches both.
 */
import { ALargeSmall, TextAlignCenter, TextAlignEnd, TextAlignStart, Type } from 'lucide-react'
import { type CSSProperties, useLayoutEffect, useRef } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { TextLayer } from '../../domain/edit/layers'
import { EditorSlider } from '../editor_slider'
import { ColourRow } from './colour_row'
import { lettering } from './layer_text'
import { groundOf, lettersOn } from './palette'
import styles from './text_tool.module.css'

const textTexts = texts({
  en: { enter: 'Enter text', align: 'Align text', size: 'Font scale', ground: 'Background mode' },
  ru: { enter: 'Введите текст', align: 'Выравнивание', size: 'Размер текста', ground: 'Фон текста' },
})

/**
 * The id of the layer is not among these, so nothing here can change which layer is meant.
 */
export type Lettering = Pick<TextLayer, 'words' | 'colour' | 'ground' | 'align' | 'size'>

interface TextToolProps {
  text: Lettering
  /**
   * Gets the changed fields alone; the caller has to merge them into the text.
   */
  write: (change: Partial<Lettering>) => void
}

/** The field over the picture, which looks as the text will. */
export function TextOnPicture({ text, write }: TextToolProps) {
  const t = useTexts(textTexts)
  const field = useRef<HTMLTextAreaElement>(null)
  // Runs once, before the browser paints: the caret goes behind the last letter, so that words
  // opened again can be continued. On later renders it would jump there while someone types in the
  // middle.
  useLayoutEffect(() => {
    const { current } = field
    current!.focus()
    current!.setSelectionRange(current!.value.length, current!.value.length)
  }, [])
  const { words, colour, ground, align, size } = text
  const { family, weight, lineHeight, paddingX, paddingY, radius, longest } = lettering
  // Padding and radius are in em and so grow with the font size set here: at size 40, a `paddingX`
  // of 0.4 is 16 pixels on each side, the same as `sizeOf` reckons for the canvas. `longest` stays
  // in pixels, which leaves 288 - 2 * 16 = 256 for a line when `measure` breaks the words.
  const look: CSSProperties = {
    maxWidth: longest,
    padding: `${paddingY}em ${paddingX}em`,
    background: ground === 'none' ? 'none' : groundOf(colour, ground),
    borderRadius: `${radius}em`,
    color: lettersOn(colour, ground),
    font: `${weight} ${size}px/${lineHeight} ${family}`,
    textAlign: align,
  }
  // The span repeats the words, or the prompt while there are none. The zero-width space at its
  // end puts something on the last line, so that a line break just typed already counts for the
  // height.
  return (
    <div className={styles.over}>
      <div className={styles.field} style={look}>
        {/* It gives the field its size, in both directions. */}
        <span aria-hidden="true">{`${words || t.enter}\u200b`}</span>
        <textarea
          ref={field}
          aria-label={t.enter}
          placeholder={t.enter}
          rows={1}
          maxLength={500}
          value={words}
          onChange={event => write({ words: event.currentTarget.value })}
        />
      </div>
    </div>
  )
}

/**
 * Presses go through these in order, and from the last to the first.
 */
const aligns = ['center', 'left', 'right'] as const
const alignIcons = { center: TextAlignCenter, left: TextAlignStart, right: TextAlignEnd }
const grounds = ['full', 'pale', 'none'] as const

/**
 * With 'right', at index 2 of 3, (2 + 1) % 3 is 0, which gives 'center'. A value that isn't in the
 * list has index -1 and leads to the first one, too. The list must not be empty.
 */
const next = <T,>(all: readonly T[], now: T) => all[(all.indexOf(now) + 1) % all.length]!

export function TextTool({ text, write }: TextToolProps) {
  const t = useTexts(textTexts)
  const { colour, ground, align, size } = text
  // The field that is being typed in keeps the keyboard.
  const keep = { onPointerDown: (event: { preventDefault: () => void }) => event.preventDefault() }
  return (
    <>
      <div className={styles.row}>
        <IconButton
          {...keep}
          icon={alignIcons[align]}
          label={t.align}
          onClick={() => write({ align: next(aligns, align) })}
        />
        <IconButton
          {...keep}
          icon={Type}
          label={t.ground}
          data-ground={ground}
          onClick={() => write({ ground: next(grounds, ground) })}
        />
        <ALargeSmall size={24} aria-hidden="true" />
        <EditorSlider
          label={t.size}
          min={16}
          max={72}
          value={size}
          text={`${size}`}
          change={each => write({ size: each })}
        />
      </div>
      {/* Below the slider: that would take the rest of a double tap on what has opened the tool. */}
      <ColourRow colour={colour} choose={each => write({ colour: each })} />
    </>
  )
}
