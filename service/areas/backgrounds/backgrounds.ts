/*
 * Shows the backgrounds with the member's balance and sells them for coins. Both routes answer
 * with the same catalogue, so a purchase shows the new balance at once.
 */
import type { FastifyInstance } from 'fastify'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import type { Member } from '../people/members'

export const prices = {
  AURORA: 300,
  LIGHTHOUSE: 300,
  POCKET_WATCH: 400,
  ORCHID: 400,
  SATURN: 500,
  KYOTO_GARDEN: 500,
  NEON_TOKYO: 600,
  CORAL_REEF: 600,
  LANTERN_VALLEY: 700,
  VIOLET_STORM: 800,
  CRYSTAL_CAVE: 1000,
}

function catalogue({ coins, ownedBackgrounds }: Member) {
  const backgrounds = Object.entries(prices).map(([background, coinPrice]) => ({
    background,
    coinPrice,
    owned: ownedBackgrounds.includes(background),
  }))
  return { balance: coins, backgrounds }
}

/** Moving backgrounds for one's profile, sold for coins. */
export function backgroundRoutes(v1: FastifyInstance, { members }: World) {
  v1.get('/users/me/live-backgrounds', async ({ memberId }) => catalogue(members.get(memberId)))

  v1.put<{ Params: { name: string } }>('/users/me/live-backgrounds/:name', async ({ memberId, params }) => {
    const member = members.get(memberId)
    // Searching the entries finds own names only: 'constructor' ends in a 404 and not in an
    // inherited property.
    const price = Object.entries(prices).find(([name]) => name === params.name)?.[1]
    if (price === undefined) throw new Refusal(404, 'not_found')
    // Asking again for an owned background costs nothing and needs no Tavo Plus.
    if (!member.ownedBackgrounds.includes(params.name)) {
      if (!member.hasTavoPlus) throw new Refusal(403, 'tavo_plus_required')
      if (member.coins < price) throw new Refusal(409, 'insufficient_tavo_coins')
      // No await stands between the check and the payment, so two requests cannot spend the same
      // coins.
      member.coins -= price
      member.ownedBackgrounds = [...member.ownedBackgrounds, params.name]
    }
    return catalogue(member)
  })
}
