import type { MakeArea } from '../../area'
import { commentControls, commentRoutes } from './comment_routes'
import { feeds } from './feeds'
import { firstConversations } from './first_comments'
import { firstPosts } from './first_posts'
import { postControls } from './post_controls'
import { postRoutes } from './post_routes'
import { Posts } from './posts'
import { publishingRoutes } from './publishing_routes'

const area: MakeArea = world => {
  const posts = world.part(Posts)
  const feed = feeds(world)
  return {
    routes(v1) {
      feed.routes(v1)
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
      firstConversations(first, posts.hasVideo, beginning)
      posts.add(...first)
    },
  }
}
export default area
