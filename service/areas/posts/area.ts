import type { MakeArea } from '../../area'
import { feeds } from './feeds'
import { firstPosts } from './first_posts'
import { postControls } from './post_controls'
import { postRoutes } from './post_routes'
import { Posts } from './posts'

const area: MakeArea = world => {
  const posts = world.part(Posts)
  const feed = feeds(world)
  return {
    routes(v1) {
      feed.routes(v1)
      postRoutes(v1, posts)
    },
    controls(control) {
      feed.controls(control)
      postControls(control, world)
    },
    populate: beginning => posts.add(...firstPosts(beginning)),
  }
}
export default area
