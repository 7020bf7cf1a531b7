import { sessionUserIdProvider } from '@/core/auth/session'
import { useWhole } from '@/core/use_whole'
import { isSettled } from '@/core/values/settled'
import { giftFeaturedProvider } from '@/features/gifts/presentation/gifts'
import { onAirOfProvider, shutOutProvider } from '@/features/live/finding/presentation/host_now'
import type { Profile } from '@/features/people/domain/profile'
import { profilePostsProvider } from '@/features/posts/presentation/post_lists'
import { shownHighlightsProvider } from '@/features/stories/presentation/highlights/highlight_actions'
import { family, type Loaded } from '@/platform/container/container'
import { useWatch } from '@/platform/container/react'

/** Whether all that stands above the posts of a member is known, or can't be had. */
const areExtrasKnownProvider = family('areExtrasKnown', (ref, ownerId: string | undefined) => {
  if (ownerId === undefined) return false
  // They come last, and are asked for now.
  ref.watch(profilePostsProvider({ userId: ownerId, kind: 'posts' }).controller)
  const extras = [ref.watch(giftFeaturedProvider(ownerId)), ref.watch(shownHighlightsProvider(ownerId))]
  // On their own profile, members see nothing about streams.
  const isOwn = ref.watch(sessionUserIdProvider) === ownerId
  const streams = isOwn ? [] : [ref.watch(onAirOfProvider(ownerId)), ref.watch(shutOutProvider(ownerId))]
  return [...extras, ...streams].every(isSettled)
})

/**
 * A profile, together with all that stands above the posts. `ownerId`: known before the profile, and what belongs to it
 * is asked for at the same time.
 */
export function useWholeProfile<P extends Profile & { canSeeContent?: boolean }>(
  profile: Loaded<P>,
  ownerId: string | undefined,
): Loaded<P> {
  const { value, ...state } = profile
  const areExtrasKnown = useWatch(areExtrasKnownProvider(value?.user.id ?? ownerId))
  const isShown = useWhole(value !== undefined, areExtrasKnown || value?.canSeeContent === false)
  return isShown ? profile : state
}
