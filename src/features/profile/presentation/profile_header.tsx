/*
 * Draws the top of a profile: avatar, three counts, name, bio, city and gifts. The avatar and the
 * gifts come from outside as ready nodes, so the same header serves whatever avatar it is handed.
 * Whether the follower lists are open decides if their counts are buttons or plain figures.
 */
import { MapPin } from 'lucide-react'
import type { ReactNode } from 'react'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Profile, ProfileCounts } from '@/features/people/domain/profile'
import { followersLocation, followingLocation } from '@/features/people/people_locations'
import { VerifiedBadge } from '@/features/people/presentation/verified_badge'
import { usePage } from '@/platform/navigation/use_page'
import styles from './profile_header.module.css'

/**
 * The keys must match those of `ProfileCounts`, since a count finds its label by its own name.
 */
const headerTexts = texts({
  en: { posts: 'Posts', followers: 'Followers', following: 'Following' },
  ru: { posts: 'Публикации', followers: 'Подписчики', following: 'Подписки' },
})

interface ProfileHeaderProps {
  profile: Profile
  avatar: ReactNode
  /** Whether the member may see who follows whom. */
  areListsOpen: boolean
  gifts?: ReactNode
}

/** Who the member is, with the numbers of their posts and followers. */
export function ProfileHeader({ profile, avatar, areListsOpen, gifts }: ProfileHeaderProps) {
  const { nav } = usePage()
  const { user, counts, bio, city } = profile
  // Returns undefined when the lists are closed, and that alone turns the count into plain text.
  // The posts count gets no handler at all, so it is never a button.
  const open = (list: typeof followersLocation | typeof followingLocation) =>
    areListsOpen ? () => void nav.push(list(user.id)) : undefined
  // The non-breaking space before the badge keeps it on the line of the name's last word. Bio,
  // city and gifts take up no room when they are empty.
  return (
    <section className={styles.header}>
      <div className={styles.top}>
        <div className={styles.avatar}>
          {avatar}
          {user.hasTavoPlus && <span className={styles.plus}>Tavo+</span>}
        </div>
        <div className={styles.counts}>
          <Count of="posts" counts={counts} />
          <Count of="followers" counts={counts} onClick={open(followersLocation)} />
          <Count of="following" counts={counts} onClick={open(followingLocation)} />
        </div>
      </div>
      <div className={styles.about}>
        <div>
          <h2 className={styles.name}>
            {user.displayName}
            {user.isVerified && (
              <span className={styles.badge}>
                {'\u00a0'}
                <VerifiedBadge size={20} />
              </span>
            )}
          </h2>
          {bio && <p className={styles.bio}>{bio}</p>}
          {city && (
            <p className={styles.city}>
              <MapPin aria-hidden="true" />
              <span>{city}</span>
            </p>
          )}
        </div>
        {gifts && <div className={styles.gifts}>{gifts}</div>}
      </div>
    </section>
  )
}

interface CountProps {
  of: keyof ProfileCounts
  counts: ProfileCounts
  /**
   * Its presence decides which element is drawn, so pass undefined, not an empty function, for a
   * count that leads nowhere.
   */
  onClick?: (() => void) | undefined
}

function Count({ of, counts, onClick }: CountProps) {
  const t = useTexts(headerTexts)
  const l10n = useLocalizations()
  const count = counts[of]
  // The figure on the screen is shortened, so the spoken label carries the other format, after the
  // name of what is counted.
  const label = `${t[of]}: ${l10n.formatCount(count)}`
  const content = (
    <>
      <b>{l10n.formatCompactCount(count)}</b>
      <span>{t[of]}</span>
    </>
  )
  // A plain `div` has no role that would take a label; `img` makes the figure and its caption read
  // as one thing, by that label.
  return onClick ? (
    <button type="button" className={styles.count} aria-label={label} onClick={onClick}>
      {content}
    </button>
  ) : (
    <div className={styles.count} role="img" aria-label={label}>
      {content}
    </div>
  )
}
