/*
 * Wraps the general text field with the label, prefix, length limit and keyboard settings of a
 * username, and corrects the case of typed text before it is taken.
 */
import { TextField } from '@/app/widgets/fields/text_field'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { ProfileLimits } from '../../domain/profile_limits'

const usernameTexts = texts({
  en: { username: 'Username' },
  ru: { username: 'Имя пользователя' },
})

interface UsernameFieldProps {
  limits: ProfileLimits
  value: string
  onChanged: (text: string) => void
  help: string
  error: string | undefined
  readOnly?: boolean
}

export function UsernameField({ limits, ...field }: UsernameFieldProps) {
  const t = useTexts(usernameTexts)
  return (
    <TextField
      {...field}
      label={t.username}
      prefix="@"
      take={text => inAllowedCase(limits, text)}
      maxLength={limits.usernameMax}
      autoCapitalize="none"
      autoComplete="off"
      spellCheck={false}
      enterKeyHint="next"
    />
  )
}

/** Makes capitals small where the rules allow none: phones begin with one, whatever they are told. */
function inAllowedCase({ usernamePattern }: ProfileLimits, text: string): string {
  // With a pattern of three or more small letters, "Mira" fails and "mira" fits, so "mira" is
  // taken. "Mi" stays as typed, because "mi" does not fit either.
  const small = text.toLowerCase()
  return !usernamePattern.test(text) && usernamePattern.test(small) ? small : text
}
