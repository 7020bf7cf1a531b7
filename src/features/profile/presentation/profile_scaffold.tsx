import { UserRoundX } from 'lucide-react'
import { type ReactNode, type RefObject, useRef } from 'react'
import { PullToRefresh } from '@/app/widgets/paged/pull_to_refresh'
import { ErrorRetry, MessageView } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { isMissing } from '@/core/network/api_exception'
import type { Profile } from '@/features/people/domain/profile'
import type { Loaded } from '@/platform/container/container'
import { ProfileBackdrop } from './profile_backdrop'
import styles from './profile_scaffold.module.css'
import { ProfileSkeleton } from './profile_skeleton'

const scaffoldTexts = texts({
  en: { notFound: 'User not found' },
  ru: { notFound: 'Пользователь не найден' },
})

export interface ProfileSource<P extends Profile> {
  profile: Loaded<P>
  /** What a pull does: a failure is shown over the page. */
  refresh: () => Promise<unknown>
  /** What "Retry" does in place of the page. */
  retry: () => unknown
}

interface ProfileScaffoldProps<P extends Profile> extends ProfileSource<P> {
  /** Buttons at the end of the bar. */
  actions: ReactNode
  children: (profile: P, scroller: RefObject<HTMLDivElement | null>) => ReactNode
}

/** The page of a profile, also while there is none. The background lies behind everything, the bar included. */
export function ProfileScaffold<P extends Profile>(props: ProfileScaffoldProps<P>) {
  const { profile, refresh, retry, actions, children } = props
  const t = useTexts(scaffoldTexts)
  const scroller = useRef<HTMLDivElement>(null)
  const { value, error } = profile
  const background = value?.background ?? 'standard'
  return (
    <div className={styles.page} data-background={background}>
      <ProfileBackdrop background={background} />
      <TopBar title={value && (value.user.username ?? value.user.displayName)}>{actions}</TopBar>
      <PullToRefresh refresh={refresh} scroller={scroller}>
        {value ? (
          children(value, scroller)
        ) : error === undefined ? (
          <ProfileSkeleton />
        ) : isMissing(error) ? (
          <MessageView icon={UserRoundX} text={t.notFound} />
        ) : (
          <ErrorRetry error={error} onRetry={retry} />
        )}
      </PullToRefresh>
    </div>
  )
}
