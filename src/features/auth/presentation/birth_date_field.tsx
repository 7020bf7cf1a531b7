import { TextField } from '@/app/widgets/fields/text_field'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { readDate, typeDate } from '../domain/birth_date'

const dateTexts = texts({
  en: { birthDate: 'Date of birth', form: 'MM/DD/YYYY', separator: '/' },
  ru: { birthDate: 'Дата рождения', form: 'ДД.ММ.ГГГГ', separator: '.' },
})

interface BirthDateFieldProps {
  /** As it was typed. */
  value: string
  onChanged: (typed: string) => void
  error: string | undefined
}

/**
 * Typed: eight digits are quicker than a calendar of thirty years, and every screen reader knows a text field. The
 * line below says in words which day was understood.
 */
export function BirthDateField({ value, onChanged, error }: BirthDateFieldProps) {
  const t = useTexts(dateTexts)
  const l10n = useLocalizations()
  const day = readDate(value)
  return (
    <TextField
      label={t.birthDate}
      value={value}
      take={text => typeDate(value, text, t.separator)}
      onChanged={onChanged}
      error={error}
      help={day ? l10n.formatLongDate(new Date(`${day}T00:00`)) : t.form}
      placeholder={t.form}
      inputMode="numeric"
      autoComplete="off"
      enterKeyHint="next"
    />
  )
}
