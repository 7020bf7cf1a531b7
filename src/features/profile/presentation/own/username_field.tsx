import { TextField } from '@/app/widgets/fields/text_field'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { ProfileRules } from '../../domain/profile_rules'

const usernameTexts = texts({
  en: { username: 'Username' },
  ru: { username: 'Имя пользователя' },
})

interface UsernameFieldProps {
  rules: ProfileRules
  value: string
  onChanged: (text: string) => void
  help: string
  error: string | undefined
  readOnly?: boolean
}

export function UsernameField({ rules, ...field }: UsernameFieldProps) {
  const t = useTexts(usernameTexts)
  return (
    <TextField
      {...field}
      label={t.username}
      prefix="@"
      take={text => inAllowedCase(rules, text)}
      maxLength={rules.usernameMax}
      autoCapitalize="none"
      autoComplete="off"
      spellCheck={false}
      enterKeyHint="next"
    />
  )
}

/** Makes capitals small where the rules allow none: phones begin with one, whatever they are told. */
function inAllowedCase({ usernamePattern }: ProfileRules, text: string): string {
  const small = text.toLowerCase()
  return !usernamePattern.test(text) && usernamePattern.test(small) ? small : text
}
