/*
 * Draws placeholder blocks in the layout of a post: a round picture with two lines beside it, the
 * large picture, and three lines of words. It has no props or state.
 */
import { Skeleton, SkeletonBlock } from '@/app/widgets/skeleton/skeleton'
import styles from './post_skeleton.module.css'

/** In place of the posts that are on their way. */
export function PostSkeleton() {
  // The large block fills its parent, so its height depends on the `picture` class.
  return (
    <Skeleton>
      <div className={styles.header}>
        <SkeletonBlock width={36} height={36} radius="50%" />
        <div className={styles.lines}>
          <SkeletonBlock width={120} height={14} radius={6} />
          <SkeletonBlock width={64} height={11} radius={6} />
        </div>
      </div>
      <div className={styles.picture}>
        <SkeletonBlock height="100%" radius={0} />
      </div>
      <div className={styles.words}>
        <SkeletonBlock width={136} height={24} radius={6} />
        <SkeletonBlock width="85%" height={14} radius={6} />
        <SkeletonBlock width="60%" height={14} radius={6} />
      </div>
    </Skeleton>
  )
}
