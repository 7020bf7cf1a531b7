/*
 * The bar on top of the home page: creating and Tavo+ on one side, the account switcher in the
 * middle, notifications and messages on the other side. Counts and the switching callback come in
 * as props, while the buttons that lead to pages push their locations themselves. `UnreadButton`
 * turns a count and its cap into a badge and a spoken label.
 */
import { Bell, type LucideIcon, MessageCircle } from 'lucide-react'
import { BrandMark } from '@/app/widgets/brand/brand'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { chatsLocation } from '@/features/chat/chat_locations'
import { badgeCountText } from '@/features/chat/presentation/list/badge_count'
import { notificationsLocation } from '@/features/notifications/notifications_locations'
import { tavoPlusLocation } from '@/features/profile/profile_locations'
import { usePage } from '@/platform/navigation/use_page'
import { CreateContentButton } from './create_content_button'
import styles from './home_bar.module.css'

const barTexts = texts({
  en: { accounts: 'Accounts', notifications: 'Notifications', messages: 'Messages' },
  ru: { accounts: 'Аккаунты', notifications: 'Уведомления', messages: 'Сообщения' },
})

interface Unread {
  count: number
  /** The number from which on the badge stops counting. */
  cap: number | undefined
}

interface HomeBarProps {
  notifications: Unread
  messages: Unread
  /**
   * Handed in by the owner of the bar, as switching accounts is not a page to push.
   */
  switchAccount: () => void
}

export function HomeBar({ notifications, messages, switchAccount }: HomeBarProps) {
  const t = useTexts(barTexts)
  const { nav } = usePage()
  return (
    <header className={styles.bar}>
      <div className={styles.side}>
        <CreateContentButton />
        <button
          type="button"
          className={styles.plus}
          data-touch-target
          onClick={() => void nav.push(tavoPlusLocation())}
        >
          Tavo+
        </button>
      </div>
      <button
        type="button"
        className={styles.accounts}
        title={t.accounts}
        aria-label={t.accounts}
        onClick={switchAccount}
      >
        <BrandMark size={32} />
      </button>
      <div className={styles.side}>
        <UnreadButton
          icon={Bell}
          label={t.notifications}
          unread={notifications}
          location={notificationsLocation()}
        />
        <UnreadButton icon={MessageCircle} label={t.messages} unread={messages} location={chatsLocation()} />
      </div>
    </header>
  )
}

interface UnreadButtonProps {
  icon: LucideIcon
  label: string
  unread: Unread
  /**
   * A finished location, pushed as it is on a tap.
   */
  location: string
}

function UnreadButton({ icon, label, unread: { count, cap }, location }: UnreadButtonProps) {
  const { nav } = usePage()
  // The same text goes into the badge and the label, so what is seen and what is read aloud can't
  // differ.
  const shown = badgeCountText(count, cap)
  // With nothing unread, the label is the bare name and there is no badge. Otherwise the label
  // holds the count too, and the badge is hidden from screen readers, which would say the number
  // twice.
  return (
    <div className={styles.unread}>
      <IconButton
        icon={icon}
        title={label}
        label={count > 0 ? `${label}: ${shown}` : label}
        onClick={() => void nav.push(location)}
      />
      {count > 0 && <span aria-hidden="true">{shown}</span>}
    </div>
  )
}
