/*
 * Draws the inputs for a sanction's type, days and reason, and keeps no state itself. Each edit
 * hands the parent a complete new set of fields, which comes back as props. The rules supply the
 * help text and the longest reason, while the check of the days is left to sanctionFrom.
 */
import { SelectField } from '@/app/widgets/fields/picker_field'
import { TextField } from '@/app/widgets/fields/text_field'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { sanctionTypeLabel, sanctionTypes } from '@/features/moderation/domain/sanction'
import { useWatch } from '@/platform/container/react'
import { type SanctionFields, sanctionRulesProvider } from './sanction_rules'

const sanctionTexts = texts({
  en: {
    sanction: 'Sanction',
    none: 'No sanction, strike only',
    days: 'Days',
    // Used when a sanction may be permanent; only then does an empty field count as an answer.
    permanentHelp: (most: number) => `Up to ${most}; empty means no end date`,
    temporaryHelp: (most: number) => `1 to ${most}`,
    reason: 'Reason — the user will see it',
  },
  ru: {
    sanction: 'Санкция',
    none: 'Без санкции, только страйк',
    days: 'Дней',
    // The no-break space keeps the dash on the same line as the word before it.
    permanentHelp: most => `До ${most}; пусто\u00a0— навсегда`,
    temporaryHelp: most => `От 1 до ${most}`,
    reason: 'Причина\u00a0— её увидит пользователь',
  },
})

/**
 * The parent must store what onChanged passes and give it back as `fields`, or the inputs will not
 * follow the edits.
 */
interface SanctionFormProps {
  fields: SanctionFields
  onChanged: (fields: SanctionFields) => void
  /** Offers to give no sanction at all. */
  allowNone?: boolean
}

/** The fields of a sanction, within a form. `sanctionFrom` makes one of them. */
export function SanctionForm({ fields, onChanged, allowNone = false }: SanctionFormProps) {
  const l10n = useLocalizations()
  const t = useTexts(sanctionTexts)
  const { mostDays, mayBePermanent, reasonMax } = useWatch(sanctionRulesProvider)
  const { type, days, reason } = fields
  const types = sanctionTypes.map(value => ({ value, label: sanctionTypeLabel(l10n, value) }))
  // Hidden inputs keep their values: going from a ban of 14 days to a warning and back shows 14
  // again. The days input drops everything but digits, so "1a4" becomes "14" and no sign or
  // decimal point can get in.
  return (
    <>
      <SelectField
        label={t.sanction}
        options={allowNone ? [{ value: undefined, label: t.none }, ...types] : types}
        value={type}
        onChanged={type => onChanged({ ...fields, type })}
      />
      {type !== undefined && type !== 'warning' && (
        <TextField
          label={t.days}
          help={mayBePermanent ? t.permanentHelp(mostDays) : t.temporaryHelp(mostDays)}
          inputMode="numeric"
          enterKeyHint="next"
          autoComplete="off"
          value={days}
          take={text => text.replace(/\D/g, '')}
          onChanged={days => onChanged({ ...fields, days })}
        />
      )}
      {type !== undefined && (
        <TextField
          label={t.reason}
          maxLength={reasonMax}
          enterKeyHint="next"
          autoComplete="off"
          value={reason}
          onChanged={reason => onChanged({ ...fields, reason })}
        />
      )}
    </>
  )
}
