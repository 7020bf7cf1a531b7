import type { MakeArea } from '../../area'
import { Presence, presenceControls } from './presence'

const week = 7 * 24 * 3600 * 1000

const area: MakeArea = world => {
  const presence = world.part(Presence)
  return {
    controls: control => presenceControls(control, world),
    populate({ people, chance }) {
      for (const { id } of people)
        presence.set(id, {
          online: chance.happens(0.2),
          lastSeenAt: new Date(Date.now() - chance.below(week)).toISOString(),
        })
    },
  }
}
export default area
