/*
 * Asks for the email address and has a sign-in code sent to it. EmailScreen passes the address to
 * the login flow, which answers with the next step, and that step picks the page to push.
 * EmailView keeps what is typed and lets only a plausible address through.
 */
import { useEffect, useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { TextField } from '@/app/widgets/fields/text_field'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { codeLocation, inviteCodeLocation, registerLocation } from '../auth_locations'
import { looksLikeEmail } from '../domain/login_limits'
import { loginFlowProvider } from './login_flow'
import { LoginForm } from './login_form'

const emailTexts = texts({
  en: {
    title: 'Your email',
    explanation: "We'll send a sign-in code to it. No account yet? We'll create one with your invitation.",
    email: 'Email',
    getCode: 'Get the code',
  },
  ru: {
    title: 'Электронная почта',
    explanation: 'Пришлём на неё код для входа. Если аккаунта ещё нет\u00a0— создадим его по приглашению.',
    email: 'Почта',
    getCode: 'Получить код',
  },
})

/**
 * The answer to sendCode is a key of this map, so a new step of the flow needs an entry here as
 * well.
 */
const next = {
  code: codeLocation(),
  // Whoever comes back from the form needs no other code.
  register: registerLocation(),
  invitation: inviteCodeLocation(),
}

export default function EmailScreen() {
  const { nav, page } = usePage()
  const flow = useOperations(loginFlowProvider)
  // The flow is shared with the other pages of the sign-in, so its refusal may belong to another
  // request. Only one of 'sendCode' is shown under the address.
  const { email, running, refusal } = useWatch(loginFlowProvider)
  // Tied to the result of the page and not to its unmounting: pushing the next page on top does
  // not give this page a result.
  useEffect(() => void page.result.then(() => flow.leave()), [flow, page])

  const send = async (address: string) => {
    // The answer opens nothing over what the person has gone on to.
    const step = await flow.sendCode(address)
    // Without a step the page stays, and the refusal, if there is one, explains why. Pushing keeps
    // this page below, so the person can come back and correct the address.
    if (step && nav.top === page) void nav.push(next[step])
  }
  return (
    <EmailView
      email={email}
      isLoading={running !== undefined}
      error={refusal?.request === 'sendCode' ? refusal.error : undefined}
      send={send}
    />
  )
}

interface EmailViewProps {
  /** The address for which a code was asked before. */
  email: string | undefined
  isLoading: boolean
  error: unknown
  send: (email: string) => void
}

export function EmailView({ email = '', isLoading, error, send }: EmailViewProps) {
  const t = useTexts(emailTexts)
  const l10n = useLocalizations()
  // Undefined until the first change, and until then the field shows the address the flow knows.
  // Since ?? passes over undefined but not over '', a field that was emptied stays empty and does
  // not fill up again.
  const [typed, type] = useState<string>()
  const text = typed ?? email
  // Guards the button and the submit handler alike, as the Enter key can submit the form too.
  // Spaces around the address are cut off only on sending, not under the person's fingers.
  const canSend = looksLikeEmail(text) && !isLoading
  return (
    <LoginForm title={t.title} explanation={t.explanation} onSubmit={() => canSend && send(text.trim())}>
      <TextField
        label={t.email}
        value={text}
        onChanged={type}
        error={error === undefined ? undefined : userFacingMessage(l10n, error)}
        placeholder="name@example.com"
        // Not type="email": Chromium rewrites "почта.рф" there, Safari doesn't, and one person would be two.
        inputMode="email"
        autoComplete="email"
        autoCapitalize="none"
        spellCheck={false}
        enterKeyHint="send"
      />
      <Button type="submit" disabled={!canSend} busy={isLoading}>
        {t.getCode}
      </Button>
    </LoginForm>
  )
}
