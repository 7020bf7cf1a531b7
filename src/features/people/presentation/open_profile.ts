/*
 * Gives views a function that pushes a member's profile, and does nothing when the current page
 * already shows it.
 */
import { sessionUserIdProvider } from '@/core/auth/session'
import { myProfileLocation, profileLocation } from '@/features/profile/profile_locations'
import { useScope } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { UserSummary } from '../domain/user_summary'

type Member = Pick<UserSummary, 'id' | 'username'>

/** Opens a profile from a view, unless the page of that view is the profile. */
export function useOpenProfile() {
  const scope = useScope()
  const { nav, page } = usePage()
  return ({ id, username }: Member) => {
    // One profile has up to three locations: by id, by username, and the member's own. The session
    // is read at the press, not at render.
    const isShown =
      page.location === profileLocation(id) ||
      (username !== undefined && page.location === profileLocation(username)) ||
      (page.location === myProfileLocation() && scope.read(sessionUserIdProvider) === id)
    if (!isShown) void nav.push(profileLocation(id))
  }
}
