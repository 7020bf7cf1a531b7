/*
 * Connects the shared scanning page to profile links: the text of a scanned code is turned into a
 * profile id, and that id opens the profile. The profile replaces the scanner in the navigation,
 * so going back does not lead to the camera again.
 */
import { QrScanPage } from '@/app/widgets/qr/qr_scan_page'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { profileLinksProvider } from '@/features/people/domain/profile_links'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { profileLocation } from '../../profile_locations'

/**
 * The keys matter beyond this screen: the texts are spread into the scanning page as props and
 * passed again as its failures.
 */
const scanTexts = texts({
  en: {
    title: 'Scan QR code',
    another: 'This is not a Tavo profile QR code',
    denied: 'Allow camera access in your phone settings to scan QR codes.',
    unavailable: "The camera isn't available. Enter the invitation code instead.",
  },
  ru: {
    title: 'Сканировать QR-код',
    another: 'Это не QR-код профиля Tavo',
    denied: 'Разрешите доступ к камере в настройках телефона, чтобы сканировать QR-коды.',
    unavailable: 'Камера недоступна. Введите код приглашения.',
  },
})

export default function ScanProfileScreen() {
  const t = useTexts(scanTexts)
  const { nav } = usePage()
  const links = useWatch(profileLinksProvider)
  return (
    <QrScanPage
      {...t}
      failures={t}
      find={link => links.idFrom(link)}
      onFound={id => nav.replace(profileLocation(id))}
    />
  )
}
