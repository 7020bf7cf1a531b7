/*
 * Scans QR codes with the camera until one holds an invitation link, then replaces this page with
 * that invitation. Other codes only change the hint under the picture, and scanning goes on. The
 * button for entering the code by hand is there both under the camera and in the message that
 * takes its place when the camera fails.
 */
import { CameraOff, Keyboard } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { QrScanner } from '@/app/widgets/qr/qr_scanner'
import { MessageView } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { inviteCodeFromLink } from '../domain/invitation_link'
import { inviteRulesProvider } from '../domain/invite_rules'
import { invitationLocation, inviteCodeLocation } from '../invites_locations'
import styles from './scan_invite_screen.module.css'

/**
 * The keys "denied" and "unavailable" are looked up by the kind of error that the scanner reports,
 * so they have to match those kinds.
 */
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
  const rules = useWatch(inviteRulesProvider)
  // Once set, this turns the scanner off, so that the same code isn't acted on again while the
  // page changes.
  const [isFound, setIsFound] = useState(false)
  // Stays true after the first foreign code: the hint doesn't go back to the first one while this
  // page is open.
  const [sawAnother, setSawAnother] = useState(false)
  // Replaces the page, so going back doesn't lead to the camera again.
  const enterCode = () => nav.replace(inviteCodeLocation())

  const detect = (read: string[]) => {
    // One detection can bring several texts. URL.parse gives null for what is no URL, and the
    // empty array drops it: of "hello" and an invitation link, only the link is left. The first
    // link with a code wins.
    const code = read
      .flatMap(text => URL.parse(text.trim()) ?? [])
      .map(link => inviteCodeFromLink(rules, link))
      .find(code => code !== undefined)
    // Leaves isFound alone, so the camera stays on for the next code.
    if (code === undefined) return setSawAnother(true)
    setIsFound(true)
    nav.replace(invitationLocation(code))
  }

  return (
    <div className={styles.screen}>
      <div className={styles.bar}>
        <TopBar title={t.title} />
      </div>
      <QrScanner
        active={!isFound}
        onDetect={detect}
        renderError={({ kind }) => (
          <div className={styles.failure}>
            <MessageView
              icon={CameraOff}
              text={t[kind]}
              button={<Button onClick={enterCode}>{t.enterCode}</Button>}
            />
          </div>
        )}
      />
      <svg className={styles.finder} viewBox="0 0 250 250" aria-hidden="true">
        <path d="M2 60V26A24 24 0 0 1 26 2H60M190 2H224A24 24 0 0 1 248 26V60M248 190V224A24 24 0 0 1 224 248H190M60 248H26A24 24 0 0 1 2 224V190" />
      </svg>
      <div className={styles.below}>
        <p role="status" data-another={sawAnother || undefined}>
          {sawAnother ? t.notInvitation : t.pointCamera}
        </p>
        <Button kind="outlined" icon={<Keyboard />} onClick={enterCode}>
          {t.enterCode}
        </Button>
      </div>
    </div>
  )
}
