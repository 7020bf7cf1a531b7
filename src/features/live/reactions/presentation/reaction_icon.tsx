/*
 * Draws a reaction as its picture if it has one, or else as its emoji, and hides both from screen
 * readers: the buttons around it carry the name.
 */
import { type LiveReaction, reactionEmoji } from '../domain/reaction'
import { reactionPictures } from './reaction_pictures'
import styles from './reactions.module.css'

export function ReactionIcon({ reaction }: { reaction: LiveReaction }) {
  const picture = reactionPictures[reaction]
  if (picture) return <img className={styles.picture} src={picture} alt="" />
  return (
    <span className={styles.emoji} aria-hidden="true">
      {reactionEmoji[reaction]}
    </span>
  )
}
