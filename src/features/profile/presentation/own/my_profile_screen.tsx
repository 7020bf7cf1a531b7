/*
 * Shows the signed-in member's own profile: header, buttons for editing and inviting, highlights
 * and posts, with a menu that leads further. The screen component passes the watched profile and
 * the session's user id through useWholeProfile, and gives the view the result with two ways of
 * reading it anew. The view hands that source on to ProfileScaffold and draws the content from the
 * profile and scroller it gets back. Every way out is a location that is pushed onto the
 * navigation.
 */
import { Bookmark, Menu, QrCode, Settings, ShieldCheck, Sparkles, UserRoundPlus, Wallet } from 'lucide-react'
import type { ReactNode } from 'react'
import { Button } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { meProvider } from '@/core/auth/me'
import { myPermissionsProvider } from '@/core/auth/permissions'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOpened } from '@/core/values/use_opened'
import { ProfileGiftEntry } from '@/features/gifts/presentation/profile_gift_entry'
import { invitesLocation } from '@/features/invites/invites_locations'
import type { Profile } from '@/features/people/domain/profile'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { savedPostsLocation } from '@/features/posts/posts_locations'
import { ProfilePosts } from '@/features/posts/presentation/profile_posts'
import { settingsLocation } from '@/features/settings/settings_locations'
import { staffLocation } from '@/features/staff/staff_locations'
import { HighlightsRow } from '@/features/stories/presentation/highlights/highlights_row'
import { walletLocation } from '@/features/wallet/wallet_locations'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { editProfileLocation, myQrCodeLocation, tavoPlusLocation } from '../../profile_locations'
import { MyAvatar } from '../photo/my_avatar'
import styles from '../profile_actions.module.css'
import { ProfileHeader } from '../profile_header'
import { ProfileScaffold, type ProfileSource } from '../profile_scaffold'
import { useWholeProfile } from '../whole_profile'
import { myProfileProvider } from './my_profile'

const profileTexts = texts({
  en: {
    qrCode: 'Profile QR code',
    menu: 'Menu',
    saved: 'Saved',
    settings: 'Settings',
    tavoPlus: 'Tavo+',
    wallet: 'Wallet',
    invite: 'Invite to Tavo',
    moderation: 'Moderation',
    edit: 'Edit profile',
  },
  ru: {
    qrCode: 'QR-код профиля',
    menu: 'Меню',
    saved: 'Сохранённое',
    settings: 'Настройки',
    tavoPlus: 'Tavo+',
    wallet: 'Кошелёк',
    invite: 'Пригласить в Tavo',
    moderation: 'Модерация',
    edit: 'Редактировать профиль',
  },
})

/** The signed-in member's own profile. */
export default function MyProfileScreen() {
  const me = useOperations(meProvider)
  useOpened(me)
  // The user id comes from the session and not from the profile, so it does not have to wait until
  // the profile has a value.
  const profile = useWholeProfile(useWatch(myProfileProvider), useWatch(sessionUserIdProvider))
  return (
    <MyProfileView
      profile={profile}
      refresh={() => me.refresh()}
      retry={() => me.refreshQuietly()}
      avatar={user => <MyAvatar user={user} />}
    />
  )
}

/**
 * The view is given its avatar from outside, so it can be drawn without MyAvatar and whatever that
 * one depends on.
 */
interface MyProfileViewProps extends ProfileSource<Profile> {
  avatar: (user: UserSummary) => ReactNode
}

/**
 * Everything but avatar belongs to the ProfileSource and reaches the scaffold untouched.
 */
export function MyProfileView({ avatar, ...source }: MyProfileViewProps) {
  const t = useTexts(profileTexts)
  const { nav } = usePage()
  const { showActionSheet } = useDialogs()
  // The selector reduces the permissions to a single yes or no, the only thing this view needs of
  // them. It decides just whether the menu has the entry for moderation.
  const isModerator = useWatch(myPermissionsProvider, permissions => permissions.has('reportsReview'))
  const openMenu = async () => {
    // Each entry carries its location as its value, so the choice itself says where to go and a
    // new entry needs no branch below. The entry for moderation is spread from a list of one or
    // none, which keeps the others in place and leaves no gap for those who are not moderators.
    const location = await showActionSheet(t.menu, [
      { icon: Bookmark, label: t.saved, value: savedPostsLocation() },
      { icon: Settings, label: t.settings, value: settingsLocation() },
      { icon: Sparkles, label: t.tavoPlus, value: tavoPlusLocation() },
      { icon: Wallet, label: t.wallet, value: walletLocation() },
      { icon: UserRoundPlus, label: t.invite, value: invitesLocation() },
      ...(isModerator ? [{ icon: ShieldCheck, label: t.moderation, value: staffLocation() }] : []),
    ])
    // Without a chosen location the member stays on this page. The push is not waited for, as
    // nothing here depends on its end.
    if (location !== undefined) void nav.push(location)
  }
  // These buttons use nothing of the profile and are handed over apart from the content, so the
  // way to the menu and the QR code does not hang on a profile being there.
  const actions = (
    <>
      <IconButton icon={QrCode} label={t.qrCode} onClick={() => void nav.push(myQrCodeLocation())} />
      <IconButton icon={Menu} label={t.menu} onClick={openMenu} />
    </>
  )
  // The profile inside the content is the one that the scaffold hands back, not the source, which
  // may have no value. Gifts, highlights and posts all take their owner from it, so they belong to
  // the same member as the header.
  return (
    <ProfileScaffold {...source} actions={actions}>
      {(profile, scroller) => (
        <>
          <ProfileHeader
            profile={profile}
            avatar={avatar(profile.user)}
            areListsOpen
            gifts={<ProfileGiftEntry userId={profile.user.id} />}
          />
          <div className={styles.own}>
            <Button kind="outlined" compact onClick={() => void nav.push(editProfileLocation())}>
              {t.edit}
            </Button>
            <Button
              kind="outlined"
              compact
              icon={<UserRoundPlus aria-hidden="true" />}
              aria-label={t.invite}
              title={t.invite}
              onClick={() => void nav.push(invitesLocation())}
            />
          </div>
          <HighlightsRow ownerId={profile.user.id} />
          <ProfilePosts owner={profile} scroller={scroller} />
        </>
      )}
    </ProfileScaffold>
  )
}
