import { invitationLocation, inviteCodeFromLink } from '@/features/invites/domain/invitation_link'
import { inviteRulesProvider } from '@/features/invites/domain/invite_rules'
import { liveLinksProvider } from '@/features/live/domain/live_links'
import { profileLinksProvider } from '@/features/profile/domain/profile_links'
import { provider } from '@/platform/container/container'

export interface LinkedLocation {
  readonly location: string
  /** A profile or a stream; an invitation is for everybody else. */
  readonly isForMembers: boolean
}

/**
 * Where a public link leads. The app is opened at the link's own address, and may be served from another host than
 * the links name: their path decides.
 */
export const linkedLocationProvider = provider('linkedLocation', ref => {
  const streams = ref.watch(liveLinksProvider)
  const profiles = ref.watch(profileLinksProvider)
  const invites = ref.watch(inviteRulesProvider)
  return (path: string): LinkedLocation | undefined => {
    const stream = streams.idFrom(new URL(streams.origin + path))
    if (stream) return { location: `/live/${stream}`, isForMembers: true }
    const member = profiles.idFrom(new URL(profiles.origin + path))
    if (member) return { location: `/users/${member}`, isForMembers: true }
    const code = inviteCodeFromLink(invites, new URL(invites.linkBase.origin + path))
    return code === undefined ? undefined : { location: invitationLocation(code), isForMembers: false }
  }
})
