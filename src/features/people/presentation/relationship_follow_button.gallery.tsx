/*
 * Shows the follow button in its different states for the gallery, with a `run` that does nothing.
 */
import type { Gallery } from '@/gallery/gallery'
import type { FollowState } from '../domain/relationship'
import { RelationshipFollowButton } from './relationship_follow_button'

/**
 * `more` is spread last and holds only what differs in a scene. With `block` running the button is
 * disabled but not busy, since that isn't its own action.
 */
const button = (
  follow: FollowState,
  more: { allowUnfollow?: boolean; running?: 'follow' | 'block' } = {},
) => (
  <RelationshipFollowButton
    relationship={{ follow, followsYou: false, blockedByYou: false }}
    run={() => {}}
    {...more}
  />
)

export default {
  'not followed': button('none'),
  'on its way': button('none', { running: 'follow' }),
  'while something else is': button('none', { running: 'block' }),
  asked: button('requested'),
  followed: button('following'),
  'followed, among whom one follows': button('following', { allowUnfollow: true }),
} satisfies Gallery
