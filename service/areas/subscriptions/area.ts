/*
 * Starts the part that keeps subscriptions and offers its routes.
 */
import type { MakeArea } from '../../area'
import { subscriptionRoutes } from './subscription_routes'
import { Subscriptions } from './subscriptions'

const area: MakeArea = world => {
  // Asked for right away so that its listeners hear members change before any request comes.
  world.part(Subscriptions)
  return { routes: v1 => subscriptionRoutes(v1, world) }
}
export default area
