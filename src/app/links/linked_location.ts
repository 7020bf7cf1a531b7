import { serverConfigProvider } from '@/core/config/server_config'
import type { ResourceLinks } from '@/core/links/resource_links'
import { invitationLocation } from '@/features/auth/auth_locations'
import { inviteCodeFromLink } from '@/features/auth/domain/invitation_link'
import { inviteLimitsProvider } from '@/features/auth/domain/invite_limits'
import { liveLinksProvider } from '@/features/live/domain/live_links'
import { streamLocation } from '@/features/live/live_locations'
import { profileLinksProvider } from '@/features/people/domain/profile_links'
import { profileLocation } from '@/features/profile/profile_locations'
import { provider } from '@/platform/container/container'

/**
 * Where a public link leads. The app is opened at the link's own address, and may be served from another host than
 * the links name: their path decides. Unknown until the service's rules have come, which say what its links are.
 */
export const linkedLocationProvider = provider('linkedLocation', ref => {
  if (!ref.watch(serverConfigProvider, ({ value }) => value !== undefined)) return undefined
  const streams = ref.watch(liveLinksProvider.ifReadable)
  const profiles = ref.watch(profileLinksProvider.ifReadable)
  const invites = ref.watch(inviteLimitsProvider.ifReadable)

  return (path: string): string | undefined => {
    const idFrom = (links: ResourceLinks | undefined) => links?.idFrom(new URL(links.origin + path))
    const stream = idFrom(streams)
    if (stream) return streamLocation(stream)
    const member = idFrom(profiles)
    if (member) return profileLocation(member)
    const code = invites && inviteCodeFromLink(invites, new URL(invites.linkBase.origin + path))
    return code === undefined ? undefined : invitationLocation(code)
  }
})
