/*
 * Takes an invitation code by hand or leads to the scanner. InviteCodeScreen reads the code length
 * and the state of the sign-in, and InviteCodeView keeps the typed text until it is complete.
 * Nothing is checked with the service here: the code goes into the location of the invitation
 * page, which does that.
 */
import { ScanQrCode } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { TextField } from '@/app/widgets/fields/text_field'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { invitationLocation, scanInviteLocation } from '../auth_locations'
import { inviteLimitsProvider } from '../domain/invite_limits'
import { loginFlowProvider } from './login_flow'
import { LoginForm } from './login_form'

const codeTexts = texts({
  en: {
    title: 'Invitation code',
    byInvitation: 'Tavo is invite-only. Enter the code written under the invitation QR code.',
    // Used when the address is confirmed but has no account, to explain why an invitation is asked
    // for after the sign-in code.
    noAccount: (email: string) =>
      `There's no account for ${email} yet. To create one, you need an invitation.`,
    code: 'Code',
    goOn: 'Continue',
    scan: 'Scan invitation QR',
  },
  ru: {
    title: 'Код приглашения',
    byInvitation:
      'Tavo\u00a0— только по приглашениям. Введите код, который написан под QR-кодом приглашения.',
    noAccount: email => `На ${email} ещё нет аккаунта. Чтобы создать его, нужно приглашение.`,
    code: 'Код',
    goOn: 'Продолжить',
    scan: 'Сканировать QR-приглашение',
  },
})

export default function InviteCodeScreen() {
  const { nav } = usePage()
  // The address is passed on only together with a registration token; an email that was merely
  // typed gives undefined and the general explanation. Opening a code pushes, so this page stays
  // below with the typed text for a correction. Scanning replaces this page instead.
  return (
    <InviteCodeView
      codeLength={useWatch(inviteLimitsProvider).codeLength}
      confirmedEmail={useWatch(loginFlowProvider, flow => flow.registrationToken && flow.email)}
      open={code => void nav.push(invitationLocation(code))}
      scan={() => nav.replace(scanInviteLocation())}
    />
  )
}

interface InviteCodeViewProps {
  codeLength: number
  /** The confirmed address of somebody who lacks only the invitation. */
  confirmedEmail: string | undefined
  open: (code: string) => void
  scan: () => void
}

export function InviteCodeView({ codeLength, confirmedEmail, open, scan }: InviteCodeViewProps) {
  const t = useTexts(codeTexts)
  // Holds the text as typed. The field lets through Latin letters, digits, spaces and hyphens, and
  // drops other characters.
  const [code, setCode] = useState('')
  // Separators do not count: with a codeLength of 8, "ABCD-EFGH" is complete although it has nine
  // characters. They stay in the text, and only spaces at the ends are cut off before it is
  // opened. The check also guards submitting by the keyboard.
  const isComplete = code.replace(/[\s-]/g, '').length === codeLength
  return (
    <LoginForm
      title={t.title}
      explanation={confirmedEmail === undefined ? t.byInvitation : t.noAccount(confirmedEmail)}
      onSubmit={() => isComplete && open(code.trim())}
    >
      <TextField
        label={t.code}
        value={code}
        take={text => text.replace(/[^A-Za-z0-9 -]/g, '')}
        onChanged={setCode}
        autoCapitalize="characters"
        autoComplete="off"
        spellCheck={false}
        enterKeyHint="go"
      />
      <Button type="submit" disabled={!isComplete}>
        {t.goOn}
      </Button>
      <Button kind="outlined" icon={<ScanQrCode />} onClick={scan}>
        {t.scan}
      </Button>
    </LoginForm>
  )
}
