/*
 * Shows a sheet page with a preview on top and one radio row for each colour below. Tapping a row
 * changes only the colour held here, which redraws the preview; the caller hears of it through
 * `choose` when Save is pressed. What the colour is for is left to the caller, who passes the
 * title, the preview and the samples.
 */
import { MessageCircle } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { RadioRows } from '@/app/widgets/rows/radio_rows'
import {
  type TavoPlusColor,
  tavoPlusColorNames,
  tavoPlusColors,
  tavoPlusTones,
} from '@/core/appearance/tavo_plus_color'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './tavo_plus_settings.module.css'

const pickerTexts = texts({ en: { save: 'Save' }, ru: { save: 'Сохранить' } })

interface TavoPlusColorPickerProps {
  title: string
  initial: TavoPlusColor | undefined
  preview: (color: TavoPlusColor) => ReactNode
  /** What stands beside each colour; when left out, a comment in that colour. */
  sample?: (color: TavoPlusColor) => ReactNode
  choose: (color: TavoPlusColor) => void
}

const comment = (color: TavoPlusColor) => (
  <MessageCircle color={tavoPlusTones[color].light} aria-hidden="true" />
)

/** One of the colours of Tavo+, tried on before it is saved. */
export function TavoPlusColorPicker(props: TavoPlusColorPickerProps) {
  // With no colour set so far, `gold` is selected, so pressing Save at once chooses gold.
  const { title, initial = 'gold', preview, sample = comment, choose } = props
  const t = useTexts(pickerTexts)
  const names = useTexts(tavoPlusColorNames)
  // `initial` counts only on the first render; a later change of it does not move the selection.
  const [color, setColor] = useState(initial)
  return (
    <>
      <AppSheetHeader title={title} actionLabel={t.save} onAction={() => choose(color)} />
      <div className={styles.stage}>{preview(color)}</div>
      <RadioRows
        label={title}
        options={tavoPlusColors.map(value => ({ value, title: names[value], trailing: sample(value) }))}
        value={color}
        onChanged={setColor}
      />
    </>
  )
}
