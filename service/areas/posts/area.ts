/*
 * Joins the parts that deal with posts into one area: member routes, control routes and the first
 * content. All of them work on the same world.
 */
import type { MakeArea } from '../../area'
import { commentControls, commentRoutes } from './comment_routes'
import { feeds } from './feeds'
import { firstConversations } from './first_comments'
import { firstPosts } from './first_posts'
import { postControls } from './post_controls'
import { postRoutes } from './post_routes'
import { Posts } from './posts'
import { publishingRoutes } from './publishing_routes'
import { reelSoundRoutes } from './reel_sounds'

const area: MakeArea = world => {
  const posts = world.part(Posts)
  const feed = feeds(world)
  return {
    routes(v1) {
      feed.routes(v1)
      reelSoundRoutes(v1, world)
      postRoutes(v1, posts)
      publishingRoutes(v1, world)
      commentRoutes(v1, world)
    },
    controls(control) {
      feed.controls(control)
      postControls(control, world)
      commentControls(control, world)
    },
    populate(beginning) {
      const first = firstPosts(beginning)
      // Works on the first posts before they are added, so that they come in with their
      // conversations.
      firstConversations(first, posts.hasVideo, beginning)
      posts.add(...first)
      // Reads posts.all, so it must follow the add. Videos of private authors are not handed to
      // layTunes.
      const open = posts.all.filter(({ authorId }) => !world.members.get(authorId).isPrivate)
      beginning.album.layTunes(open.flatMap(({ mediaIds }) => mediaIds.filter(posts.isVideo)))
    },
  }
}
export default area
