import { Settings } from 'lucide-react'
import { Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { ErrorRetry } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { meProvider } from '@/core/auth/me'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { myAccountProvider } from '@/features/people/data/my_account'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { UserNameSpan } from '@/features/people/presentation/user_name'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { MyAvatar } from './my_avatar'
import styles from './my_profile_screen.module.css'

const profileTexts = texts({
  en: { profile: 'Profile', settings: 'Settings' },
  ru: { profile: 'Профиль', settings: 'Настройки' },
})

export default function MyProfileScreen() {
  const t = useTexts(profileTexts)
  const { nav } = usePage()
  const me = useOperations(meProvider)
  const { value: user, error, busy } = useWatch(myAccountProvider)
  return (
    <>
      <TopBar title={t.profile}>
        <IconButton icon={Settings} label={t.settings} onClick={() => nav.push('/settings')} />
      </TopBar>
      {user ? (
        <Myself user={user} />
      ) : error !== undefined && !busy ? (
        <ErrorRetry error={error} onRetry={() => me.refreshQuietly()} />
      ) : (
        <div className={styles.middle}>
          <Spinner size={32} stroke={3} />
        </div>
      )}
    </>
  )
}

function Myself({ user }: { user: UserSummary }) {
  return (
    <div className={styles.middle}>
      <MyAvatar user={user} />
      <h2>
        <UserNameSpan user={user} badgeSize={20} />
      </h2>
      {user.username && <p>@{user.username}</p>}
    </div>
  )
}
