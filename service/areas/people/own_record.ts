/*
 * Serves the signed-in member's own account: reading the full record, deleting the account,
 * setting or removing the avatar and changing privacy. Each route finds the member by the id on
 * the request. Changes go through world.change and the deletion through world.remove, not straight
 * to the member.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, object, oneOf, optional, uuid } from '../../kit/checks'
import { type Language, languageOf } from '../../kit/conventions'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Uploads } from '../media/uploads'
import { audiences, type Member } from './members'
import { countsOf } from './profiles'

const privacyChecks = object({
  isPrivate: optional(flag),
  showActivity: optional(flag),
  callsFrom: optional(oneOf(...audiences)),
  messagesFrom: optional(oneOf(...audiences)),
})

const avatarChecks = object({ mediaId: uuid })

/**
 * Adds to the face that others see what is meant for the member alone. Without Tavo+ the incognito
 * choice reads as false and the arrival effect as null, while the stored values stay as they are.
 */
export function ownRecord(world: World, member: Member, language: Language) {
  const { showActivity, callsFrom, messagesFrom, cityId, role, permissions } = member
  const { usernameChangeAvailableAt, previousUsername, profileIncognito, liveArrivalEffect } = member
  return {
    ...world.members.face(member, language),
    showActivity,
    callsFrom,
    messagesFrom,
    counts: countsOf(world, member.id),
    cityId,
    role,
    permissions,
    usernameChangeAvailableAt,
    previousUsername,
    profileIncognito: member.hasTavoPlus && profileIncognito,
    liveArrivalEffect: member.hasTavoPlus ? liveArrivalEffect : null,
  }
}

export function ownRecordRoutes(v1: FastifyInstance, world: World) {
  const { members } = world
  const uploads = world.part(Uploads)

  v1.get('/users/me', async request => ownRecord(world, members.get(request.memberId), languageOf(request)))

  v1.delete('/users/me', async request => {
    world.remove(members.get(request.memberId))
    return {}
  })

  v1.put('/users/me/avatar', async ({ memberId, body }) => {
    const member = members.get(memberId)
    const avatarId = uploads.photo(memberId, expect(avatarChecks, body).mediaId)
    world.change(member, { avatarId })
    // Read after the change, so the address belongs to the new picture.
    return { avatarUrl: members.summary(member).avatarUrl }
  })

  v1.delete('/users/me/avatar', async request => {
    world.change(members.get(request.memberId), { avatarId: null })
    return { avatarUrl: null }
  })

  v1.put('/privacy', async request => {
    const change = expect(privacyChecks, request.body)
    // An empty body is refused too, since it holds no setting: only exactly one key passes.
    if (Object.keys(change).length !== 1)
      throw new Refusal(400, 'invalid_request', {}, 'One setting at a time')
    world.change(members.get(request.memberId), change)
    return change
  })
}
