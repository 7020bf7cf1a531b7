/*
 * Gives members a presence to start with and adds the control path that sets it later. About a
 * fifth begin online, with a last visit within the past week.
 */
import type { MakeArea } from '../../area'
import { talker } from '../chats/talkative'
import { Streams } from '../live/streams'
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
    /** Members who answer by themselves, or are always on air, are online. */
    connect({ people, host }) {
      const onAir = world.part(Streams).openTo(host.id)
      // Streams are looked up as the given host member sees them, so one that is not open to that
      // member puts nobody online here.
      const there = new Set(onAir.flatMap(({ hostId, guestIds }) => [hostId, ...guestIds]))
      for (const { id, username } of people)
        if (there.has(id) || username === talker)
          presence.set(id, { online: true, lastSeenAt: new Date().toISOString() })
    },
  }
}
export default area
