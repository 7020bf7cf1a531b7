/*
 * Shows the visitors of the member's own profile as a strip of avatars that loads more as it is
 * scrolled. `ProfileVisitorsStrip` ties the provider to `ProfileVisitorsStripView`, which draws
 * from props alone and so can be shown with any state. A failed first load and a failed further
 * page are kept apart: the first is repeated with `retry`, the second with `retryMore`, which
 * leaves the visitors already there in place.
 */
import { RotateCw } from 'lucide-react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { Button, Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { FramedSection } from '@/app/widgets/layout/framed_section'
import { LoadMore } from '@/app/widgets/paged/load_more'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Paged } from '@/core/network/page'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { profileVisitorsProvider } from './profile_visitors'
import styles from './profile_visitors_strip.module.css'

const stripTexts = texts({
  en: {
    title: 'Profile visitors',
    none: 'No visitors yet',
    loadAgain: 'Retry loading visitors',
    retry: 'Retry',
  },
  ru: {
    title: 'Посетители профиля',
    none: 'Пока нет посетителей',
    loadAgain: 'Загрузить посетителей снова',
    retry: 'Повторить',
  },
})

/** Who came by, the latest first. */
export function ProfileVisitorsStrip() {
  const visitors = useOperations(profileVisitorsProvider)
  // The outcome is read from the state after the wait, and an error found there is thrown, so that
  // the promise handed to the button fails too.
  const retry = async () => {
    await visitors.retry()
    // There is no room in the strip to say why.
    if (visitors.state.error !== undefined) throw visitors.state.error
  }
  return (
    <ProfileVisitorsStripView
      visitors={useWatch(profileVisitorsProvider)}
      loadMore={() => visitors.loadMore()}
      retry={retry}
      retryMore={() => visitors.retryMore()}
    />
  )
}

interface ProfileVisitorsStripViewProps {
  visitors: Loaded<Paged<UserSummary>>
  loadMore: () => void
  retry: () => unknown
  retryMore: () => unknown
}

/**
 * Visitors already loaded win over everything else, so they stay visible while `busy` is set.
 * After them comes the retry icon if the next page failed, else a spinner if there is a cursor,
 * else nothing. The error is tested first because the cursor is still there after a failure.
 */
export function ProfileVisitorsStripView(props: ProfileVisitorsStripViewProps) {
  const { visitors, loadMore, retry, retryMore } = props
  const t = useTexts(stripTexts)
  // `error` is not needed here: with no value and nothing under way, the load has failed or not
  // begun, and the button to load again is shown.
  const { value, busy } = visitors
  return (
    <FramedSection title={t.title}>
      {value?.items.length ? (
        <div className={styles.strip}>
          {value.items.map(user => (
            <Visitor key={user.id} user={user} />
          ))}
          {value.loadMoreError !== undefined ? (
            <IconButton icon={RotateCw} label={t.retry} onClick={retryMore} />
          ) : (
            value.nextCursor !== undefined && <Spinner size={24} stroke={2} />
          )}
          <LoadMore onEnd={loadMore} within={160} shown={value} />
        </div>
      ) : (
        <div className={styles.empty}>
          {value ? (
            <p>{t.none}</p>
          ) : busy ? (
            <Spinner size={24} stroke={2} />
          ) : (
            <Button kind="text" compact onClick={retry}>
              {t.loadAgain}
            </Button>
          )}
        </div>
      )}
    </FramedSection>
  )
}

/**
 * Hands over the whole summary, not just the id, when the profile is opened.
 */
function Visitor({ user }: { user: UserSummary }) {
  const openProfile = useOpenProfile()
  return (
    <button type="button" className={styles.visitor} onClick={() => openProfile(user)}>
      <UserAvatar user={user} size={48} />
      <span>{user.displayName}</span>
    </button>
  )
}
