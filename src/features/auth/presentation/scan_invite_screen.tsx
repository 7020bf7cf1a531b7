/*
 * Scans a QR code and goes on with the invitation code found in its link. The camera and its
 * failures are left to QrScanPage; this screen supplies the texts, the reading of the link and the
 * places to go to. Typing the code by hand is offered as the other way.
 */
import { Keyboard } from 'lucide-react'
import { QrScanPage } from '@/app/widgets/qr/qr_scan_page'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { invitationLocation, inviteCodeLocation } from '../auth_locations'
import { inviteCodeFromLink } from '../domain/invitation_link'
import { inviteLimitsProvider } from '../domain/invite_limits'

const scanTexts = texts({
  en: {
    title: 'Invitation QR code',
    pointCamera: 'Point the camera at an invitation QR code',
    notInvitation: "This isn't a Tavo invitation QR code",
    enterCode: 'Enter invitation code',
    denied: 'To scan the QR code, allow camera access in the settings. Or enter the invitation code.',
    unavailable: "The camera isn't available. Enter the invitation code instead.",
  },
  ru: {
    title: 'QR-код приглашения',
    pointCamera: 'Наведите камеру на QR-код приглашения',
    notInvitation: 'Это не QR-код приглашения в Tavo',
    enterCode: 'Ввести код приглашения',
    denied:
      'Чтобы отсканировать QR-код, разрешите доступ к камере в настройках. Или введите код приглашения.',
    unavailable: 'Камера недоступна. Введите код приглашения.',
  },
})

export default function ScanInviteScreen() {
  const t = useTexts(scanTexts)
  const { nav } = usePage()
  const limits = useWatch(inviteLimitsProvider)
  // The invite limits go into reading the link, so what counts as a code follows the watched
  // limits. All texts are passed as failures, as they include 'denied' and 'unavailable'.
  return (
    <QrScanPage
      title={t.title}
      hint={t.pointCamera}
      another={t.notInvitation}
      failures={t}
      find={link => inviteCodeFromLink(limits, link)}
      onFound={code => nav.replace(invitationLocation(code))}
      otherWay={{
        label: t.enterCode,
        icon: Keyboard,
        // Replaces the scanner, as a found code does too, so that going back does not lead to the
        // camera again.
        go: () => nav.replace(inviteCodeLocation()),
      }}
    />
  )
}
