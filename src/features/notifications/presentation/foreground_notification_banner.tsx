/*
 * Draws the current foreground notice as a banner that leads to its page on a tap and has a button
 * to close it. The outer component watches the controller and hands its state and operations to
 * the view. The controller drops its notice at once, so the view keeps a copy of the last one,
 * inert, for as long as the banner slides out.
 */
import { Bell, Heart, type LucideIcon, MessageCircle, Radio, X } from 'lucide-react'
import { useEffect, useState } from 'react'
import { AbovePages } from '@/app/widgets/above_pages/above_pages'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Notice } from '@/core/push/push_kind'
import { useOperations, useWatch } from '@/platform/container/react'
import { after } from '@/platform/time/timers'
import { passing } from '@/platform/touch/gestures'
import styles from './foreground_notification_banner.module.css'
import { type ForegroundNotice, foregroundNotificationsProvider } from './foreground_notifications'

const icons: Readonly<Record<Notice['icon'], LucideIcon>> = {
  message: MessageCircle,
  stream: Radio,
  heart: Heart,
  bell: Bell,
}

const bannerTexts = texts({
  en: { news: 'News', close: 'Close' },
  ru: { news: 'Новое', close: 'Закрыть' },
})

/** The banner over whatever page is open. Screen readers read it out, and stay where they are. */
export function ForegroundNotificationBanner({ onOpen }: { onOpen: (location: string) => void }) {
  const notice = useWatch(foregroundNotificationsProvider)
  const { dismiss, close } = useOperations(foregroundNotificationsProvider)
  // A tap dismisses and does not close: `close` would also make the controller leave the member
  // alone about this location for a while.
  const open = (notice: ForegroundNotice) => {
    dismiss()
    onOpen(notice.location)
  }
  return (
    <AbovePages place="banner">
      <ForegroundNotificationBannerView notice={notice} open={open} close={close} />
    </AbovePages>
  )
}

interface BannerViewProps {
  notice: ForegroundNotice | undefined
  open: (notice: ForegroundNotice) => void
  close: () => void
}

/** In milliseconds: how long a banner may take to slide out. */
const wayOut = 300

export function ForegroundNotificationBannerView({ notice: current, open, close }: BannerViewProps) {
  const t = useTexts(bannerTexts)
  const l10n = useLocalizations()
  const [notice, show] = useState(current)
  // Set during render, so React renders again with the new notice before it paints. An undefined
  // `current` is passed over here, which leaves the old notice on screen to slide out.
  if (current && current !== notice) show(current)
  // The wait starts when `current` goes. If another notice comes within the 300 ms, the cleanup
  // cancels the timer, which would otherwise wipe the new banner.
  useEffect(() => (current ? undefined : after(wayOut, () => show(undefined))), [current])
  const isOver = !current
  const Icon = notice && icons[notice.icon]
  const words = notice?.words(l10n)
  return (
    <div className={styles.place} role="status" aria-label={t.news}>
      {notice && words && Icon && (
        <div
          key={notice.location}
          ref={isOver ? null : passing}
          className={styles.banner}
          data-over={isOver || undefined}
          inert={isOver}
        >
          <button type="button" className={styles.notice} onClick={() => open(notice)}>
            <Icon size={24} aria-hidden="true" />
            <span className={styles.words}>
              <strong className={styles.title}>{words.title}</strong>{' '}
              <span className={styles.body}>{words.body}</span>
            </span>
          </button>
          <button type="button" className={styles.close} title={t.close} aria-label={t.close} onClick={close}>
            <X size={20} aria-hidden="true" />
          </button>
        </div>
      )}
    </div>
  )
}
