/*
 * Turns the id of the loaded profile into a link, and that one string feeds both the drawn code
 * and the sharing. Until there is a link, the loading or retry state stands in its place. The link
 * goes down through a thin wrapper that adds the share action, so the view itself knows nothing of
 * files or share sheets. The picture to share is drawn ahead of the touch, and its absence keeps
 * the share button disabled.
 */
import { ScanQrCode, Share2 } from 'lucide-react'
import { useEffect, useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { ScrollFill } from '@/app/widgets/layout/scroll_fill'
import { bareSquares, QrCode } from '@/app/widgets/qr/qr_code'
import { ContentToCome } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { meProvider } from '@/core/auth/me'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { profileLinksProvider } from '@/features/people/domain/profile_links'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOperations, useWatch } from '@/platform/container/react'
import { saveFileProvider } from '@/platform/files/saved_files'
import { shareSheetProvider } from '@/platform/files/share'
import { usePage } from '@/platform/navigation/use_page'
import { drawQrPicture } from '@/platform/qr_codes/qr_picture'
import { scanQrCodeLocation } from '../../profile_locations'
import { myProfileProvider } from './my_profile'
import styles from './my_qr_code_screen.module.css'

const codeTexts = texts({
  en: {
    title: 'Profile QR code',
    scanThis: 'Scan this code to open the profile',
    share: 'Share profile',
    scan: 'Scan QR code',
    saved: 'QR code saved, link copied',
  },
  ru: {
    title: 'QR-код профиля',
    scanThis: 'Отсканируйте код, чтобы открыть профиль',
    share: 'Поделиться профилем',
    scan: 'Сканировать QR-код',
    saved: 'QR-код сохранён, ссылка скопирована',
  },
})

export default function MyQrCodeScreen() {
  const t = useTexts(codeTexts)
  const me = useOperations(meProvider)
  const links = useWatch(profileLinksProvider)
  const { value: profile, error, busy } = useWatch(myProfileProvider)
  // There is a link only when there is a profile, so the one test on `link` below also covers
  // `profile.user`.
  const link = profile && links.urlOf(profile.user.id)
  return (
    <>
      <TopBar title={t.title} />
      <ScrollFill>
        {link ? (
          <MyQrCode user={profile.user} link={link} />
        ) : (
          <ContentToCome error={error} busy={busy} onRetry={() => me.refreshQuietly()} />
        )}
      </ScrollFill>
    </>
  )
}

interface MyQrCodeProps {
  user: UserSummary
  link: string
}

function MyQrCode(props: MyQrCodeProps) {
  return <MyQrCodeView {...props} share={useShare(props.link)} />
}

export function MyQrCodeView({ user, link, share }: MyQrCodeProps & { share: (() => unknown) | undefined }) {
  const t = useTexts(codeTexts)
  const { nav } = usePage()
  // Keeps the share button disabled from the touch until sharing has settled, so a second touch
  // does not start it again.
  const [isSharing, setIsSharing] = useState(false)
  const press = async () => {
    setIsSharing(true)
    try {
      await share?.()
    } finally {
      // Runs after a failure too: otherwise one rejected share would leave the button disabled.
      // The error itself still goes on to the caller.
      setIsSharing(false)
    }
  }
  return (
    <div className={styles.page}>
      <h2>{user.displayName}</h2>
      {user.username && <p>@{user.username}</p>}
      <div className={styles.code}>
        <QrCode text={link} label={t.title} />
      </div>
      <p>{t.scanThis}</p>
      <Button icon={<Share2 aria-hidden="true" />} disabled={isSharing || !share} onClick={press}>
        {t.share}
      </Button>
      <Button
        kind="text"
        icon={<ScanQrCode aria-hidden="true" />}
        onClick={() => void nav.push(scanQrCodeLocation())}
      >
        {t.scan}
      </Button>
    </div>
  )
}

/**
 * Sends the code as a picture, together with the link. Undefined until the picture is drawn: phones open their share
 * sheet only right after a touch, and not after a wait.
 */
function useShare(link: string) {
  const t = useTexts(codeTexts)
  const sheet = useWatch(shareSheetProvider)
  const saveFile = useWatch(saveFileProvider)
  const { showFeedback } = useUserActions()
  const [file, setFile] = useState<File>()
  useEffect(() => {
    // Each run of the effect has its own flag. A drawing that ends after the link has changed or
    // the screen has gone is dropped, so a slow older picture cannot replace a newer one.
    let isWanted = true
    void drawQrPicture(bareSquares(link)).then(picture => {
      if (isWanted) setFile(new File([picture], 'tavo.png', { type: 'image/png' }))
    })
    return () => {
      isWanted = false
    }
  }, [link])
  if (!file) return undefined
  return async () => {
    // Where the sheet does not take the file, the picture is saved and the link copied instead.
    // The feedback comes after the copy, so a copy that fails does not claim success.
    if (sheet.takes(file)) return sheet.open({ file, text: link })
    saveFile(file.name, file)
    await sheet.copy(link)
    void showFeedback(t.saved)
  }
}
