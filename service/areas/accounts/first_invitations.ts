import type { Beginning } from '../../area'
import type { World } from '../../world'
import { Invitations } from './invitations'

const day = 24 * 3600 * 1000

/** How somebody new gets in. */
export const openInvitation = 'TAVO-GOLD'

/** One for each answer that the service has to a code. The host has brought many members along, and may bring more. */
export function firstInvitations(world: World, { host, people }: Beginning) {
  const invitations = world.part(Invitations)
  invitations.limit(host.id, 60)
  invitations.own(host.id, openInvitation.replace('-', ''))
  invitations.add('FROMTAVO', null)
  invitations.add('LASTYEAR', host.id, { maxUses: 5, expiresAt: Date.now() - 365 * day })
  invitations.add('ALLTAKEN', host.id, { maxUses: 0 })
  const brought = people.filter(({ id }) => id !== host.id).slice(0, 26)
  for (const [i, { id }] of brought.entries()) invitations.join(host.id, id, Date.now() - (i + 1) * 5 * day)
}
