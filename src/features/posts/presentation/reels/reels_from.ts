import { reelLocation } from '../../posts_locations'

/** Which videos surround one: those of a member, the saved ones, or, without either, what the service recommends. */
export interface ReelsAround {
  readonly userId?: string
  readonly saved?: 'true'
}

/** A post's videos over the whole screen, from one of them on. */
export const reelsFrom = (postId: string, videoId: string, around: ReelsAround = {}) =>
  `${reelLocation(postId)}?${new URLSearchParams({ video: videoId, ...around })}`
