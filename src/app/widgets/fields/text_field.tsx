import { type ComponentProps, type KeyboardEvent, useId } from 'react'
import { describedBy, FieldFrame, type FieldProps } from './field_frame'
import styles from './fields.module.css'

interface TextFieldProps extends FieldProps, Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'prefix'> {
  value: string
  onChanged: (text: string) => void
  /** Stands before the text and is no part of it. */
  prefix?: string
}

export function TextField({
  label,
  error,
  help,
  trailing,
  prefix,
  value,
  onChanged,
  ...input
}: TextFieldProps) {
  const id = useId()
  return (
    <FieldFrame
      {...{ id, label, error, help, trailing, prefix }}
      isFilled={value !== ''}
      count={{ used: value.length, max: input.maxLength }}
    >
      <input
        onKeyDown={goToNext}
        {...input}
        {...describedBy(id, error)}
        className={styles.control}
        value={value}
        onChange={event => onChanged(event.target.value)}
      />
    </FieldFrame>
  )
}

/** The keyboard's "Next" leads to the next control; without this it would send the form. */
function goToNext(event: KeyboardEvent<HTMLInputElement>) {
  const field = event.currentTarget
  if (event.key !== 'Enter' || event.nativeEvent.isComposing || field.enterKeyHint !== 'next') return
  event.preventDefault()
  const controls = [...(field.form?.elements ?? [])] as HTMLInputElement[]
  const usable = controls.filter(control => control === field || (control.tabIndex >= 0 && !control.disabled))
  usable[usable.indexOf(field) + 1]?.focus()
}

interface TextAreaProps extends FieldProps, Omit<ComponentProps<'textarea'>, 'value' | 'onChange' | 'rows'> {
  value: string
  onChanged: (text: string) => void
  /** It grows with its text. */
  minLines: number
  maxLines: number
}

export function TextArea({
  label,
  error,
  help,
  trailing,
  value,
  onChanged,
  minLines,
  maxLines,
  ...input
}: TextAreaProps) {
  const id = useId()
  return (
    <FieldFrame
      {...{ id, label, error, help, trailing }}
      isFilled={value !== ''}
      count={{ used: value.length, max: input.maxLength }}
    >
      <textarea
        {...input}
        {...describedBy(id, error)}
        className={styles.control}
        style={{ minHeight: `calc(${minLines}lh + 32px)`, maxHeight: `calc(${maxLines}lh + 32px)` }}
        value={value}
        onChange={event => onChanged(event.target.value)}
      />
    </FieldFrame>
  )
}
