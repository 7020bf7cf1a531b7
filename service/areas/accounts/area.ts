import type { MakeArea } from '../../area'
import { accountControls, accountRoutes } from './accounts'
import { firstInvitations } from './first_invitations'

const area: MakeArea = world => ({
  routes: v1 => accountRoutes(v1, world),
  controls: control => accountControls(control, world),
  populate(beginning) {
    firstInvitations(world, beginning)
    const { people, chance } = beginning
    for (const { id } of people) world.logins.open(id, chance.pick(['android', 'ios']))
  },
})
export default area
