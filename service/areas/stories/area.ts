import type { MakeArea } from '../../area'
import { firstStories } from './first_stories'
import { Stories, storyControls, storyRoutes } from './stories'

const area: MakeArea = world => {
  const stories = world.part(Stories)
  return {
    routes: v1 => storyRoutes(v1, world),
    controls: control => storyControls(control, world),
    populate: beginning => stories.add(...firstStories(beginning)),
  }
}
export default area
