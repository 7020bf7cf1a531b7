import type { World } from '../../world'
import { Accounts } from './accounts'

const year = 365 * 24 * 3600 * 1000

/** How somebody new gets in. */
export const openInvitation = 'TAVO-GOLD'

/** One for each answer that the service has to a code. */
export function firstInvitations(world: World, hostId: string) {
  const { invitations } = world.part(Accounts)
  const invite = (
    code: string,
    inviterId: string | null,
    usesLeft = 1_000_000,
    expiresAt = Date.now() + year,
  ) => invitations.set(code, { code, inviterId, usesLeft, expiresAt })
  invite(openInvitation.replace('-', ''), hostId)
  invite('FROMTAVO', null)
  invite('LASTYEAR', hostId, 5, Date.now() - year)
  invite('ALLTAKEN', hostId, 0)
}
