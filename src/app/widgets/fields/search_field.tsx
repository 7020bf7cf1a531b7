import { Search } from 'lucide-react'
import type { ComponentProps } from 'react'
import styles from './search_field.module.css'

interface SearchFieldProps extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'placeholder'> {
  hint: string
  value: string
  onChanged: (text: string) => void
}

export function SearchField({ hint, value, onChanged, ...input }: SearchFieldProps) {
  return (
    <label className={styles.search}>
      <Search size={20} aria-hidden="true" />
      <input
        type="search"
        enterKeyHint="search"
        spellCheck={false}
        {...input}
        aria-label={hint}
        placeholder={hint}
        value={value}
        onChange={event => onChanged(event.target.value)}
      />
    </label>
  )
}
