/*
 * Offers the formats of the crop frame as a row of toggle buttons, and below them turning,
 * flipping and resetting. It keeps no state: the current format comes in as a prop, and each press
 * goes straight to a callback. The translation from a format to a number is exported too, so that
 * whoever shapes the frame uses the same table as the buttons.
 */
import { FlipVertical2, RefreshCcw, RotateCcwSquare } from 'lucide-react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { EditorToolbar } from '../editor_toolbar'
import styles from './crop_tool.module.css'

const cropTexts = texts({
  en: { rotate: 'Rotate', flip: 'Flip', ratio: 'Ratio', reset: 'Reset', free: 'Free', original: 'Original' },
  ru: {
    rotate: 'Повернуть',
    flip: 'Отразить',
    ratio: 'Формат',
    reset: 'Сбросить',
    free: 'Свободно',
    original: 'Оригинал',
  },
})

/** Width to height. */
const ratios = { '1:1': 1, '4:5': 4 / 5, '9:16': 9 / 16, '16:9': 16 / 9 }

/**
 * The keys of ratios are part of this type, so a new entry there also gets a button, labelled with
 * its key, and a number from formOf.
 */
export type Format = 'free' | 'original' | keyof typeof ratios

/** Width to height. Undefined while the member may give the frame any form. */
export const formOf = (format: Format, picture: number) =>
  format === 'free' ? undefined : format === 'original' ? picture : ratios[format]

interface CropToolProps {
  format: Format
  setFormat: (format: Format) => void
  turn: () => void
  flip: () => void
  /** Null when there is nothing to reset. */
  reset: (() => void) | null
}

export function CropTool({ format, setFormat, turn, flip, reset }: CropToolProps) {
  const t = useTexts(cropTexts)
  // None of the ratio keys is a plain integer, so Object.keys keeps the order in which they were
  // written. It returns mere strings, hence the cast.
  const formats: readonly Format[] = ['free', 'original', ...(Object.keys(ratios) as (keyof typeof ratios)[])]
  return (
    <>
      {/* biome-ignore lint/a11y/useSemanticElements: a fieldset would bring a border and a size of its own */}
      <div className={styles.formats} role="group" aria-label={t.ratio}>
        {formats.map(name => (
          <button key={name} type="button" aria-pressed={name === format} onClick={() => setFormat(name)}>
            {name === 'free' || name === 'original' ? t[name] : name}
          </button>
        ))}
      </div>
      <EditorToolbar
        items={[
          { icon: RotateCcwSquare, label: t.rotate, press: turn },
          { icon: FlipVertical2, label: t.flip, press: flip },
          { icon: RefreshCcw, label: t.reset, press: reset },
        ]}
      />
    </>
  )
}
