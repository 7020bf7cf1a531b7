/*
 * Wraps its children in a link to a member's profile, while a plain click goes through
 * `openProfile` with the whole user.
 */
import type { ReactNode } from 'react'
import { profileLocation } from '@/features/profile/profile_locations'
import type { UserSummary } from '../domain/user_summary'
import { useOpenProfile } from './open_profile'
import styles from './user_name.module.css'

export function ProfileLink({ user, children }: { user: UserSummary; children: ReactNode }) {
  const openProfile = useOpenProfile()
  return (
    <a
      className={styles.link}
      href={profileLocation(user.id)}
      onClick={event => {
        // Without this the browser would also follow `href` by itself.
        event.preventDefault()
        openProfile(user)
      }}
    >
      {children}
    </a>
  )
}
