import { CameraOff, type LucideIcon } from 'lucide-react'
import { useState } from 'react'
import type { CaptureError } from '@/platform/capture/lent_device'
import { Button } from '../button/button'
import { MessageView } from '../states/states'
import { TopBar } from '../top_bar/top_bar'
import styles from './qr_scan_page.module.css'
import { QrScanner } from './qr_scanner'

interface QrScanPageProps<T> {
  title: string
  hint?: string
  /** Said once a code was read that is not of the kind looked for. */
  another: string
  /** What is said when the camera gives no picture. */
  failures: Readonly<Record<CaptureError['kind'], string>>
  /** What a link leads to; undefined for a link of another kind. */
  find: (link: URL) => T | undefined
  /** Told once, with the first find. */
  onFound: (found: T) => void
  /** For members who can't use the camera. */
  otherWay?: { label: string; icon: LucideIcon; go: () => void }
}

/** A whole screen that looks for one kind of link. */
export function QrScanPage<T>(props: QrScanPageProps<T>) {
  const { title, hint, another, failures, find, onFound, otherWay } = props
  const [isFound, setIsFound] = useState(false)
  const [sawAnother, setSawAnother] = useState(false)

  const detect = (read: string[]) => {
    if (isFound) return
    const links = read.flatMap(text => URL.parse(text.trim()) ?? [])
    const found = links.map(find).find(each => each !== undefined)
    if (found === undefined) return setSawAnother(true)
    setIsFound(true)
    onFound(found)
  }

  const Icon = otherWay?.icon
  return (
    <div className={styles.screen}>
      <div className={styles.bar}>
        <TopBar title={title} />
      </div>
      <QrScanner
        active={!isFound}
        onDetect={detect}
        renderError={({ kind }) => (
          <div className={styles.failure}>
            <MessageView
              icon={CameraOff}
              text={failures[kind]}
              button={otherWay && <Button onClick={otherWay.go}>{otherWay.label}</Button>}
            />
          </div>
        )}
      />
      <svg className={styles.finder} viewBox="0 0 250 250" aria-hidden="true">
        <path d="M2 60V26A24 24 0 0 1 26 2H60M190 2H224A24 24 0 0 1 248 26V60M248 190V224A24 24 0 0 1 224 248H190M60 248H26A24 24 0 0 1 2 224V190" />
      </svg>
      <div className={styles.below}>
        <p role="status" data-another={sawAnother || undefined}>
          {sawAnother ? another : hint}
        </p>
        {otherWay && Icon && (
          <Button kind="outlined" icon={<Icon />} onClick={otherWay.go}>
            {otherWay.label}
          </Button>
        )}
      </div>
    </div>
  )
}
