/*
 * Ties the conversations to the service: the routes, the controls and the starting data all work
 * on the one Chats taken from the world here. Populating adds the first conversations, and
 * connecting adds one more.
 */
import type { MakeArea } from '../../area'
import { chatControls } from './chat_controls'
import { chatRoutes } from './chat_routes'
import { Chats } from './chats'
import { firstChats } from './first_chats'
import { conversationOfAllKinds } from './first_of_all_kinds'
import { talkative } from './talkative'

const area: MakeArea = world => {
  const chats = world.part(Chats)
  talkative(world, chats)
  return {
    routes: v1 => chatRoutes(v1, world, chats),
    controls: control => chatControls(control, world, chats),
    populate(beginning) {
      for (const each of firstChats(beginning)) chats.add(each)
    },
    connect: beginning => chats.add(conversationOfAllKinds(beginning, world)),
  }
}
export default area
