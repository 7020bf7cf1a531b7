/*
 * Watches the state of the line and draws a strip over the app while it is 'connecting'. Reading
 * and drawing are two components, so the strip can also be shown without a connection.
 */
import type { ReactNode } from 'react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { connectionStatusProvider } from '@/core/realtime/connection_status'
import { useWatch } from '@/platform/container/react'
import { Spinner } from '../widgets/button/button'
import styles from './frame.module.css'

const bannerTexts = texts({
  en: { connecting: 'Connecting…' },
  ru: { connecting: 'Соединение…' },
})

/** A strip above everything while the app has lost its line to the service. */
export function ConnectionBanner({ children }: { children: ReactNode }) {
  const connecting = useWatch(connectionStatusProvider) === 'connecting'
  return <ConnectionBannerView connecting={connecting}>{children}</ConnectionBannerView>
}

export function ConnectionBannerView({ connecting, children }: { connecting: boolean; children: ReactNode }) {
  const t = useTexts(bannerTexts)
  // The children keep their place in the tree whether the strip is filled or empty, so a lost line
  // does not mount the app anew. `undefined` removes the attribute, where `false` would be written
  // out as "false" and still match a selector for its presence.
  return (
    <div className={styles.frame} data-connecting={connecting || undefined}>
      <div className={styles.strip} role="status">
        {connecting && (
          <>
            <Spinner size={12} stroke={1.5} />
            {t.connecting}
          </>
        )}
      </div>
      <div className={styles.content}>{children}</div>
    </div>
  )
}
