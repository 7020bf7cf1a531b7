/*
 * Shows the signed-in member's profile as a header and posts, with buttons that lead to the saved
 * posts and the settings. The screen component binds the view to the watched profile and to two
 * ways of reading it anew. The view passes these on to ProfileScaffold, along with a function that
 * draws the content from a profile and a scroller.
 */
import { Bookmark, Settings } from 'lucide-react'
import type { ReactNode } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { meProvider } from '@/core/auth/me'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { savedPostsLocation } from '@/features/posts/posts_locations'
import { ProfilePosts } from '@/features/posts/presentation/profile_posts'
import { settingsLocation } from '@/features/settings/settings_locations'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { Profile } from '../domain/profile'
import { MyAvatar } from './my_avatar'
import { myProfileProvider } from './my_profile'
import { ProfileHeader } from './profile_header'
import { ProfileScaffold, type ProfileSource } from './profile_scaffold'

const profileTexts = texts({
  en: { settings: 'Settings', saved: 'Saved' },
  ru: { settings: 'Настройки', saved: 'Сохранённое' },
})

/** The signed-in member's own profile. */
export default function MyProfileScreen() {
  const me = useOperations(meProvider)
  return (
    <MyProfileView
      profile={useWatch(myProfileProvider)}
      refresh={() => me.refresh()}
      retry={() => me.refreshQuietly()}
      avatar={user => <MyAvatar user={user} />}
    />
  )
}

/**
 * The avatar is a function because its user is known only inside the scaffold's content, where a
 * profile is at hand.
 */
interface MyProfileViewProps extends ProfileSource<Profile> {
  avatar: (user: UserSummary) => ReactNode
}

/**
 * What is left after taking out avatar is the ProfileSource, and it goes to the scaffold whole. A
 * field added there needs no change here.
 */
export function MyProfileView({ avatar, ...source }: MyProfileViewProps) {
  const t = useTexts(profileTexts)
  const { nav } = usePage()
  const actions = (
    <>
      <IconButton icon={Bookmark} label={t.saved} onClick={() => void nav.push(savedPostsLocation())} />
      <IconButton icon={Settings} label={t.settings} onClick={() => void nav.push(settingsLocation())} />
    </>
  )
  return (
    <ProfileScaffold {...source} actions={actions}>
      {(profile, scroller) => (
        <>
          <ProfileHeader profile={profile} avatar={avatar(profile.user)} areListsOpen />
          <ProfilePosts userId={profile.user.id} count={profile.counts.posts} scroller={scroller} />
        </>
      )}
    </ProfileScaffold>
  )
}
