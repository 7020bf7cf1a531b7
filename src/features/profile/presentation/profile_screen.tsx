/*
 * Shows the profile behind a reference, or the member's own screen if the reference is their id.
 * MemberProfile connects the page to its providers and hands plain values and callbacks to
 * MemberProfileView, which fills ProfileScaffold. The scaffold calls the child function only once
 * there is a profile, and from then on canSeeContent decides between stories, gifts, highlights
 * and posts on one side and ProfileNotice on the other. For the avatar, a running stream goes
 * before stories, and stories go before the plain photo.
 */
import { Gift } from 'lucide-react'
import type { ReactNode } from 'react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { Button } from '@/app/widgets/button/button'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOpened } from '@/core/values/use_opened'
import { ProfileGiftEntry } from '@/features/gifts/presentation/profile_gift_entry'
import { onAirOfProvider } from '@/features/live/finding/presentation/host_now'
import { LiveRingAvatar } from '@/features/live/finding/presentation/live_ring_avatar'
import { ProfileStreams } from '@/features/live/finding/presentation/profile_streams'
import { streamLocation } from '@/features/live/live_locations'
import type { ProfileView } from '@/features/people/domain/profile'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { profileViewProvider } from '@/features/people/presentation/profile_view'
import { type RelationActions, useRelationActions } from '@/features/people/presentation/use_relation_actions'
import { ProfilePosts } from '@/features/posts/presentation/profile_posts'
import { HighlightsRow } from '@/features/stories/presentation/highlights/highlights_row'
import {
  authorStoriesProvider,
  storiesTodayProvider,
} from '@/features/stories/presentation/lists/story_lists'
import { storyLocation } from '@/features/stories/stories_locations'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { tavoPlusLocation } from '../profile_locations'
import MyProfileScreen from './own/my_profile_screen'
import { ProfilePhotoTarget } from './photo/profile_photo_target'
import { ProfileActions, ProfileMenu } from './profile_actions'
import styles from './profile_actions.module.css'
import { ProfileHeader } from './profile_header'
import { ProfileNotice } from './profile_notice'
import { ProfileScaffold, type ProfileSource } from './profile_scaffold'
import { useVisit } from './visitors/use_visit'
import { useWholeProfile } from './whole_profile'

/**
 * The entries that take a name make the labels of avatar taps, where the picture alone would not
 * tell what the tap opens.
 */
const profileTexts = texts({
  en: {
    give: 'Gift Tavo+',
    stories: (name: string) => `${name}, Stories`,
    onAir: (name: string) => `${name}, on air now`,
  },
  ru: {
    give: 'Подарить Tavo+',
    stories: name => `${name}, Истории`,
    onAir: name => `${name}, сейчас в эфире`,
  },
})

/** A member's profile. `reference`: the id or the username. */
export default function ProfileScreen({ reference }: { reference: string }) {
  // Watched and not read once, so the choice between the two screens is made again when the
  // signed-in id changes.
  const isOwn = useWatch(sessionUserIdProvider) === reference
  return isOwn ? <MyProfileScreen /> : <MemberProfile reference={reference} />
}

/**
 * A component of its own, so that its hooks run only when ProfileScreen has not chosen the own
 * screen. Merged into ProfileScreen, they would also open the provider and report a visit for the
 * member's own id.
 */
function MemberProfile({ reference }: { reference: string }) {
  const provider = profileViewProvider(reference)
  const controller = useOperations(provider)
  useOpened(controller)
  const profile = useWatch(provider)
  // The value is undefined until the profile has loaded, so the hook is first called without one.
  useVisit(profile.value)
  // Usernames have no hyphens, and ids do.
  const shown = useWholeProfile(profile, reference.includes('-') ? reference : undefined)
  // useRelationActions is a hook and has to run in each render, also before the profile is there.
  // Until then it gets the reference, afterwards the loaded id, which differs if the page was
  // opened by username.
  return (
    <MemberProfileView
      profile={shown}
      refresh={() => controller.refresh()}
      retry={() => controller.refreshQuietly()}
      relations={useRelationActions(profile.value?.user.id ?? reference)}
    />
  )
}

/**
 * The inherited profile, refresh and retry pass through the view to ProfileScaffold as they are.
 */
interface MemberProfileViewProps extends ProfileSource<ProfileView> {
  relations: RelationActions
}

export function MemberProfileView({ relations, ...source }: MemberProfileViewProps) {
  // The empty object stands in while nothing has loaded, so both names are undefined and the bar
  // gets no menu. A loaded profile may lack a relationship too: then the menu, the gift button and
  // ProfileActions are all left out.
  const { user, relationship } = source.profile.value ?? {}
  // The comparisons with false and true are exact because the relationship may be absent. Without
  // one, undefined === false hides the gift button, and undefined === true makes a closed profile
  // appear as private, not as blocked. ProfileStreams is the one section below the header that
  // depends on neither the relationship nor canSeeContent.
  return (
    <ProfileScaffold
      {...source}
      actions={user && relationship && <ProfileMenu {...{ user, relationship }} {...relations} />}
    >
      {(profile, scroller) => (
        <>
          <ProfileHeader
            profile={profile}
            avatar={
              <AvatarOnAir user={profile.user}>
                {profile.canSeeContent ? (
                  <AvatarWithStories user={profile.user} />
                ) : (
                  <Avatar user={profile.user} />
                )}
              </AvatarOnAir>
            }
            areListsOpen={profile.canSeeContent}
            gifts={profile.canSeeContent && <ProfileGiftEntry userId={profile.user.id} />}
          />
          {relationship?.blockedByYou === false && <GiveTavoPlus user={profile.user} />}
          {relationship && <ProfileActions profile={profile} relationship={relationship} {...relations} />}
          <ProfileStreams userId={profile.user.id} />
          {profile.canSeeContent && <HighlightsRow ownerId={profile.user.id} />}
          {profile.canSeeContent ? (
            <ProfilePosts owner={profile} scroller={scroller} />
          ) : (
            <ProfileNotice isBlocked={relationship?.blockedByYou === true} />
          )}
        </>
      )}
    </ProfileScaffold>
  )
}

/** The avatar of a member. While they are on air, a tap leads to their stream. */
function AvatarOnAir({ user, children }: { user: UserSummary; children: ReactNode }) {
  const t = useTexts(profileTexts)
  const { nav } = usePage()
  const { value: stream } = useWatch(onAirOfProvider(user.id))
  // Without a stream the avatar passed in is shown. During a stream the children are never
  // mounted, so the hooks of AvatarWithStories don't run either.
  if (!stream) return children
  // The ring avatar shows this member and one other. With host 1 and guests [2, 3], the profile of
  // 1 adds guest 2, while the profile of 3 adds host 1. A host without guests gets undefined as
  // the second.
  const { id, host, guests } = stream
  const open = () => void nav.push(streamLocation(id))
  return (
    <ProfilePhotoTarget user={user} tap={{ label: t.onAir(user.displayName), run: open }}>
      <LiveRingAvatar user={user} size={80} second={host.id === user.id ? guests[0] : host} />
    </ProfilePhotoTarget>
  )
}

function Avatar({ user }: { user: UserSummary }) {
  const avatar = <UserAvatar user={user} size={88} />
  // A member without a picture gets no button around the avatar, as there is no photo to enlarge.
  return user.avatar ? <ProfilePhotoTarget user={user}>{avatar}</ProfilePhotoTarget> : avatar
}

/** The ring says that there are stories, and a tap leads to them. */
function AvatarWithStories({ user }: { user: UserSummary }) {
  const t = useTexts(profileTexts)
  const { nav } = usePage()
  // Has to stay above the early return, like every hook here. The component is used only when
  // canSeeContent holds, so stories of a closed profile are not opened from here.
  useOpened(useOperations(authorStoriesProvider(user.id)))
  const { value: stories } = useWatch(storiesTodayProvider(user.id))
  // Covers both a list that has not arrived and an empty one. The empty one must not go on:
  // every() is true for it, and the avatar would get a ring for stories that don't exist.
  if (!stories?.length) return <Avatar user={user} />
  const open = () => void nav.push(storyLocation(user.id))
  // One unseen story is enough for the 'new' ring: seen values of [true, false] give false here.
  const isSeen = stories.every(({ seen }) => seen)
  return (
    <ProfilePhotoTarget user={user} tap={{ label: t.stories(user.displayName), run: open }}>
      <UserAvatar user={user} size={84} ring={isSeen ? 'seen' : 'new'} />
    </ProfilePhotoTarget>
  )
}

/**
 * The location names no member, so the receiver travels as the second argument of push. Drawn only
 * when the relationship says outright that the viewer has not blocked this member.
 */
function GiveTavoPlus({ user }: { user: UserSummary }) {
  const t = useTexts(profileTexts)
  const { nav } = usePage()
  return (
    <div className={styles.give}>
      <Button
        kind="text"
        compact
        icon={<Gift aria-hidden="true" />}
        onClick={() => void nav.push(tavoPlusLocation(), user)}
      >
        {t.give}
      </Button>
    </div>
  )
}
