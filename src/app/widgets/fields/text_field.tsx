import { type ComponentProps, type KeyboardEvent, useId, useImperativeHandle, useRef } from 'react'
import { isComposing } from '@/platform/page/composing'
import { describedBy, FieldFrame, type FieldProps } from './field_frame'
import styles from './fields.module.css'
import { useTakenText } from './take_text'
import { WritingArea } from './writing_area'

interface LimitProps {
  /** In letters as people count them: an emoji is one. */
  maxLength?: number | undefined
  /** How many letters there are before their number shows. */
  countFrom?: number
}

interface TextFieldProps
  extends FieldProps,
    LimitProps,
    Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'prefix' | 'maxLength'> {
  value: string
  onChanged: (text: string) => void
  /** Stands before the text and is no part of it. */
  prefix?: string
  /** What the field takes of a text. The rest is dropped. */
  take?: (text: string) => string
}

export function TextField({
  ref,
  label,
  error,
  help,
  trailing,
  prefix,
  value,
  onChanged,
  maxLength,
  countFrom,
  take,
  ...input
}: TextFieldProps) {
  const id = useId()
  const field = useRef<HTMLInputElement>(null)
  useImperativeHandle(ref, () => field.current!, [])
  const taken = useTakenText(field, { value, onChanged, maxLength, take })
  return (
    <FieldFrame {...{ id, label, error, help, trailing, prefix }} text={value} {...{ maxLength, countFrom }}>
      <input
        onKeyDown={goToNext}
        // Safari corrects also where it checks no spelling.
        autoCorrect={input.spellCheck === false ? 'off' : undefined}
        {...input}
        {...describedBy(id, error)}
        ref={field}
        className={styles.control}
        {...taken}
      />
    </FieldFrame>
  )
}

/** The keyboard's "Next" leads to the next control; without this it would send the form. */
function goToNext(event: KeyboardEvent<HTMLInputElement>) {
  const field = event.currentTarget
  if (event.key !== 'Enter' || isComposing(event.nativeEvent) || field.enterKeyHint !== 'next') return
  event.preventDefault()
  const controls = [...(field.form?.elements ?? [])] as HTMLInputElement[]
  const usable = controls.filter(control => control === field || (control.tabIndex >= 0 && !control.disabled))
  usable[usable.indexOf(field) + 1]?.focus()
}

interface TextAreaProps
  extends FieldProps,
    LimitProps,
    Omit<ComponentProps<'textarea'>, 'value' | 'onChange' | 'rows' | 'maxLength'> {
  value: string
  onChanged: (text: string) => void
  /** The field grows with its text, from `minLines` to `maxLines`. */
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
  maxLength,
  countFrom,
  ...input
}: TextAreaProps) {
  const id = useId()
  return (
    <FieldFrame {...{ id, label, error, help, trailing }} text={value} {...{ maxLength, countFrom }}>
      <WritingArea
        {...input}
        {...describedBy(id, error)}
        className={styles.control}
        style={{ minHeight: `calc(${minLines}lh + 32px)`, maxHeight: `calc(${maxLines}lh + 32px)` }}
        value={value}
        onChanged={onChanged}
        maxLength={maxLength}
      />
    </FieldFrame>
  )
}
