import { crowd, firstMembers } from './first_members'
import type { Member } from './members'
import { Chance } from './random'
import type { World } from './world'

const year = 365 * 24 * 3600 * 1000

/** Fills a new world, each time with the same people. */
export function populate(world: World): { host: Member; invitation: string } {
  const chance = new Chance(7)
  const people = firstMembers(chance).map(each => world.members.add(each))
  for (const each of crowd(chance, 10_000)) world.members.add(each)

  const host = people[0]!
  const invite = (
    code: string,
    inviterId: string | null,
    usesLeft = 1_000_000,
    expiresAt = Date.now() + year,
  ) => world.invitations.set(code, { code, inviterId, usesLeft, expiresAt })
  invite('TAVOGOLD', host.id)
  invite('FROMTAVO', null)
  invite('LASTYEAR', host.id, 5, Date.now() - year)
  invite('ALLTAKEN', host.id, 0)
  return { host, invitation: 'TAVO-GOLD' }
}
