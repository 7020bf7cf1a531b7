/*
 * Puts stories and highlights into the service: the routes that the app calls, the controls over
 * stories, and the first content, which goes into both parts.
 */
import type { MakeArea } from '../../area'
import { firstStories } from './first_stories'
import { highlightRoutes } from './highlight_routes'
import { Highlights } from './highlights'
import { Stories } from './stories'
import { storyControls } from './story_controls'
import { storyRoutes } from './story_routes'

const area: MakeArea = world => ({
  routes(v1) {
    storyRoutes(v1, world)
    highlightRoutes(v1, world)
  },
  controls: control => storyControls(control, world),
  populate: beginning => firstStories(world.part(Stories), world.part(Highlights), beginning),
})
export default area
