/*
 * Sets up the calls of the service. CallNews is fetched only so that its listeners are attached,
 * and closing stops the timers of all running calls.
 */
import type { MakeArea } from '../../area'
import { Chats } from '../chats/chats'
import { answering } from './answering'
import { CallNews } from './call_news'
import { callRoutes } from './call_routes'
import { Calls } from './calls'
import { firstCalls } from './first_calls'

const area: MakeArea = world => {
  const calls = world.part(Calls)
  world.part(CallNews)
  answering(world, calls)
  return {
    routes: v1 => callRoutes(v1, world),
    connect: beginning => calls.add(...firstCalls(beginning, world.part(Chats))),
    close: () => calls.close(),
  }
}
export default area
