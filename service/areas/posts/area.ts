import type { MakeArea } from '../../area'
import { firstPosts } from './first_posts'
import { feedRoutes, Posts } from './posts'

const area: MakeArea = world => {
  const posts = world.part(Posts)
  return {
    routes: v1 => feedRoutes(v1, posts),
    populate: beginning => posts.add(...firstPosts(beginning)),
  }
}
export default area
