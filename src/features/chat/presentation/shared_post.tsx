import { postLocation } from '@/features/posts/posts_locations'
import { PostTile } from '@/features/posts/presentation/post_tile'
import styles from './shared_post.module.css'

/** A post inside of a message. Where it can't be seen any more, only the line is left. */
export function SharedPost({ id, line }: { id: string; line: string }) {
  return (
    <div className={styles.post}>
      <p>{line}</p>
      <PostTile id={id} locationOf={postLocation} />
    </div>
  )
}
