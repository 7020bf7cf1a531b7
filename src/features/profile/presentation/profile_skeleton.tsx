/*
 * Holds the place of a profile while it loads, with blocks for the avatar, three counts and the
 * lines below.
 */
import { Skeleton, SkeletonBlock } from '@/app/widgets/skeleton/skeleton'
import styles from './profile_skeleton.module.css'

/** A profile that is on its way. */
export function ProfileSkeleton() {
  // The circle has the same 88 as the plain avatar of the profile screen, so it keeps its size
  // when the picture comes. The three words are only React keys and are not displayed.
  return (
    <div className={styles.profile}>
      <Skeleton>
        <div className={styles.top}>
          <SkeletonBlock width={88} height={88} radius="50%" />
          <div className={styles.counts}>
            {['posts', 'followers', 'following'].map(count => (
              <SkeletonBlock key={count} width={48} height={36} radius={8} />
            ))}
          </div>
        </div>
        <div className={styles.lines}>
          <SkeletonBlock width="45%" height="1.5rem" radius={8} />
          <SkeletonBlock width="80%" height="1rem" radius={8} />
          <SkeletonBlock width="30%" height="0.875rem" radius={8} />
          <SkeletonBlock height={44} radius="var(--radius)" />
        </div>
      </Skeleton>
    </div>
  )
}
