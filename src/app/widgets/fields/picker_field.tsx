import { ChevronDown } from 'lucide-react'
import { type ReactNode, useId } from 'react'
import { useDialogs } from '../dialogs/use_dialogs'
import { describedBy, FieldFrame, type FieldProps } from './field_frame'
import styles from './fields.module.css'

interface PickerFieldProps extends FieldProps {
  /** What was picked, in words. */
  value: string | undefined
  icon?: ReactNode
  disabled?: boolean
  onClick: () => void
}

/** A field that is filled in elsewhere: a tap opens a sheet, a calendar, a screen. */
export function PickerField({ value, icon, disabled, onClick, ...field }: PickerFieldProps) {
  const id = useId()
  return (
    <FieldFrame {...field} id={id} text={value}>
      <button
        type="button"
        {...describedBy(id, field.error)}
        aria-labelledby={`${id}-label ${id}-value`}
        className={styles.control}
        disabled={disabled}
        onClick={onClick}
      >
        <span id={`${id}-value`}>{value}</span>
        {icon ?? <ChevronDown aria-hidden="true" />}
      </button>
    </FieldFrame>
  )
}

interface SelectFieldProps<T> extends FieldProps {
  options: readonly { value: T; label: string }[]
  value: T
  onChanged: (value: T) => void
  disabled?: boolean
}

/** A field for one of a few options, which a sheet offers. */
export function SelectField<T>({ options, value, onChanged, ...field }: SelectFieldProps<T>) {
  const { showChoice } = useDialogs()
  const pick = async () => {
    const picked = await showChoice(field.label, options, value)
    if (picked) onChanged(picked.value)
  }
  return (
    <PickerField {...field} value={options.find(option => option.value === value)?.label} onClick={pick} />
  )
}
