import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { sessionUserIdProvider } from '@/core/auth/session'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { type RelationActions, useRelationActions } from '@/features/people/presentation/use_relation_actions'
import { ProfilePosts } from '@/features/posts/presentation/profile_posts'
import { useOperations, useWatch } from '@/platform/container/react'
import type { ProfileView } from '../domain/profile'
import MyProfileScreen from './my_profile_screen'
import { ProfileActions, ProfileMenu } from './profile_actions'
import { ProfileNotice } from './profile_content'
import { ProfileHeader } from './profile_header'
import { ProfilePhotoTarget } from './profile_photo_target'
import { ProfileScaffold, type ProfileSource } from './profile_scaffold'
import { profileViewProvider } from './profile_view'
import { useVisit } from './use_visit'

/** A member's profile. `reference`: the id or the username. */
export default function ProfileScreen({ reference }: { reference: string }) {
  const isOwn = useWatch(sessionUserIdProvider) === reference
  return isOwn ? <MyProfileScreen /> : <MemberProfile reference={reference} />
}

function MemberProfile({ reference }: { reference: string }) {
  const provider = profileViewProvider(reference)
  const controller = useOperations(provider)
  const profile = useWatch(provider)
  useVisit(profile.value)
  return (
    <MemberProfileView
      profile={profile}
      refresh={() => controller.refresh()}
      retry={() => controller.refreshQuietly()}
      relations={useRelationActions(profile.value?.user.id ?? reference)}
    />
  )
}

interface MemberProfileViewProps extends ProfileSource<ProfileView> {
  relations: RelationActions
}

export function MemberProfileView({ relations, ...source }: MemberProfileViewProps) {
  const { user, relationship } = source.profile.value ?? {}
  const canBlock = relationship?.blockedByYou === false
  return (
    <ProfileScaffold {...source} actions={user && canBlock && <ProfileMenu user={user} {...relations} />}>
      {(profile, scroller) => (
        <>
          <ProfileHeader
            profile={profile}
            avatar={<Avatar user={profile.user} />}
            areListsOpen={profile.canSeeContent}
          />
          {relationship && <ProfileActions profile={profile} relationship={relationship} {...relations} />}
          {profile.canSeeContent ? (
            <ProfilePosts userId={profile.user.id} count={profile.counts.posts} scroller={scroller} />
          ) : (
            <ProfileNotice isBlocked={relationship?.blockedByYou === true} />
          )}
        </>
      )}
    </ProfileScaffold>
  )
}

function Avatar({ user }: { user: UserSummary }) {
  const avatar = <UserAvatar user={user} size={88} />
  return user.avatar ? <ProfilePhotoTarget reference={user.id}>{avatar}</ProfilePhotoTarget> : avatar
}
