/*
 * Takes the code from the email and moves on as soon as it is accepted. CodeScreen connects the
 * login flow and the navigation to CodeView, which keeps the typed digits. A full code goes from
 * the view through verify to the flow; the answer decides both where the page leads and whether
 * the field is emptied.
 */
import { useEffect, useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { TextField } from '@/app/widgets/fields/text_field'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { inviteCodeLocation, registerLocation } from '../auth_locations'
import { loginLimitsProvider } from '../domain/login_limits'
import styles from './code_screen.module.css'
import { loginFlowProvider } from './login_flow'
import { LoginForm } from './login_form'
import { ResendButton } from './resend_button'

const codeTexts = texts({
  en: { sentTo: 'We sent a code to ', code: 'Code from the email' },
  ru: { sentTo: 'Код отправлен на ', code: 'Код из письма' },
})

/**
 * The step 'code' has no entry, since it would lead to this same page; verify rules it out before
 * looking here.
 */
const next = { register: registerLocation(), invitation: inviteCodeLocation() }

export default function CodeScreen() {
  const { nav, page } = usePage()
  const flow = useOperations(loginFlowProvider)
  const { email, resendAvailableAt, running, refusal } = useWatch(loginFlowProvider)
  const { codeLength } = useWatch(loginLimitsProvider)
  // The flow may begin anew while this page is on its way out.
  const [sentTo] = useState(email!)
  // Leaves the flow once the page has its result, that is, when the page is done and not merely
  // covered. The void keeps the promise from being returned to React, which expects a cleanup
  // function or nothing.
  useEffect(() => void page.result.then(() => flow.leave()), [flow, page])

  // A missing step means that the code was not accepted. If another page is on top by the time of
  // the answer, nothing is replaced, yet the code still counts as accepted.
  const verify = async (code: string) => {
    const step = await flow.verify(code)
    // A code works once: nobody comes back to it.
    if (step && step !== 'code' && nav.top === page) nav.replace(next[step])
    return step !== undefined
  }
  return (
    <CodeView
      email={sentTo}
      codeLength={codeLength}
      resendAvailableAt={resendAvailableAt}
      isLoading={running !== undefined}
      error={refusal?.error}
      verify={verify}
      resend={() => void flow.sendCode(sentTo)}
    />
  )
}

interface CodeViewProps {
  email: string
  codeLength: number
  resendAvailableAt: Date | undefined
  isLoading: boolean
  error: unknown
  /** Answers whether the code was accepted. */
  verify: (code: string) => Promise<boolean>
  resend: () => void
}

export function CodeView({
  email,
  codeLength,
  resendAvailableAt,
  isLoading,
  error,
  verify,
  resend,
}: CodeViewProps) {
  const t = useTexts(codeTexts)
  const l10n = useLocalizations()
  const [code, setCode] = useState('')
  const [name, host] = email.split('@')

  const check = async (code: string) => {
    // Stops incomplete codes and a second request while one is running. Both typing and submitting
    // the form come through here.
    if (isLoading || code.length !== codeLength) return
    let isAccepted = false
    try {
      isAccepted = await verify(code)
    } finally {
      // Runs after a refusal and after a thrown error alike, so the next attempt starts from an
      // empty field. The error itself still goes on.
      if (!isAccepted) setCode('')
    }
  }
  // The digits are passed on directly because code still holds the old text during this render.
  // With a codeLength of 6, the sixth digit sends the code without a tap; the first five end at
  // the length check. An unchanged text is not sent again.
  const type = (digits: string) => {
    setCode(digits)
    if (digits !== code) void check(digits)
  }

  return (
    <LoginForm
      title={
        <>
          {t.sentTo}
          <span className={styles.address}>
            {name}
            <wbr />@{host}
          </span>
        </>
      }
      onSubmit={() => void check(code)}
    >
      <div className={styles.code}>
        {' '}
        <TextField
          label={t.code}
          value={code}
          // Mails write codes with spaces.
          take={text => text.replace(/\D/g, '').slice(0, codeLength)}
          onChanged={type}
          error={error === undefined ? undefined : userFacingMessage(l10n, error)}
          trailing={
            isLoading && (
              <span className={styles.spinner}>
                <Spinner size={20} stroke={2} />
              </span>
            )
          }
          readOnly={isLoading}
          inputMode="numeric"
          autoComplete="one-time-code"
          enterKeyHint="done"
        />
      </div>{' '}
      <ResendButton availableAt={resendAvailableAt} busy={isLoading} onResend={resend} />
    </LoginForm>
  )
}
