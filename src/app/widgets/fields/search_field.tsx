/*
 * Renders a controlled search input inside a label, with a button that empties it. Typing and
 * clearing both go through `onChanged`, and the text shown changes only when the parent passes a
 * new `value`.
 */
import { Search } from 'lucide-react'
import type { ComponentProps, MouseEvent } from 'react'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import styles from './search_field.module.css'

const searchTexts = texts({
  en: { clear: 'Clear search' },
  ru: { clear: 'Очистить поиск' },
})

/**
 * Other input attributes pass through. They may replace defaults such as `maxLength`, but not the
 * name, placeholder, value or change handler, which are set after them.
 */
interface SearchFieldProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'placeholder'> {
  hint: string
  value: string
  onChanged: (text: string) => void
}

export function SearchField({ hint, value, onChanged, ...input }: SearchFieldProps) {
  const t = useTexts(searchTexts)
  const clear = ({ currentTarget }: MouseEvent) => {
    onChanged('')
    // The button goes away once the value is empty, so the focus moves to the input. `control` is
    // the label's first labelable descendant: the input must stay before the button.
    currentTarget.closest('label')!.control!.focus()
  }
  return (
    <label className={styles.search}>
      <Search size={20} aria-hidden="true" />
      <input
        type="search"
        enterKeyHint="search"
        spellCheck={false}
        autoCorrect="off"
        // No name is longer, and the service refuses addresses that are too long.
        maxLength={160}
        {...input}
        aria-label={hint}
        placeholder={hint}
        value={value}
        onChange={event => onChanged(event.target.value)}
      />
      {value.trim() !== '' && (
        <button type="button" title={t.clear} aria-label={t.clear} data-touch-target onClick={clear}>
          <CloseIcon size={20} aria-hidden="true" />
        </button>
      )}
    </label>
  )
}
