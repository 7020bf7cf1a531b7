/*
 * Offers the city routes as an area, using nothing of the world.
 */
import type { MakeArea } from '../../area'
import { cityRoutes } from './cities'

const area: MakeArea = () => ({ routes: cityRoutes })
export default area
