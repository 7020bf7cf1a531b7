/*
 * Lets the control server make members and set nearly any field of theirs directly. Both routes
 * check the body against the same table of fields, refuse a username or email that belongs to
 * somebody else, and only then write. The time left of Tavo+ is split off from the other fields,
 * because it is no field of a member but goes through the subscriptions. Both answer with the
 * member's own record, in the language of the request.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, integer, list, nullable, object, oneOf, optional, text, uuid } from '../../kit/checks'
import { languageOf } from '../../kit/conventions'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Invitations } from '../accounts/invitations'
import { Subscriptions } from '../subscriptions/subscriptions'
import { arrivalEffects, audiences, colours, genders, type Member, nationalities } from './members'
import { ownRecord } from './own_record'
import { permissionsOf, roles } from './roles'

/**
 * Null empties the field, while a field left out of a change stays as it is.
 */
const maybeText = nullable(text())

/** Any field of a member's record. */
const fieldChecks = {
  email: optional(text({ min: 3 })),
  displayName: optional(text({ min: 1 })),
  username: optional(text({ min: 1 })),
  birthDate: optional(text({ pattern: /^\d{4}-\d\d-\d\d$/ })),
  gender: optional(oneOf(...genders)),
  nationality: optional(nullable(oneOf(...nationalities))),
  cityId: optional(nullable(integer(1))),
  bio: optional(maybeText),
  avatarId: optional(maybeText),
  isVerified: optional(flag),
  hasTavoPlus: optional(flag),
  /** How much longer the member has Tavo+. */
  tavoPlusMs: optional(integer(0)),
  avatarFrame: optional(nullable(oneOf(...colours))),
  commentHighlight: optional(nullable(oneOf(...colours))),
  liveArrivalEffect: optional(oneOf(...arrivalEffects)),
  profileBackground: optional(maybeText),
  profileLiveBackground: optional(maybeText),
  profileIncognito: optional(flag),
  ownedBackgrounds: optional(list(text())),
  coins: optional(integer(0)),
  isPrivate: optional(flag),
  showActivity: optional(flag),
  callsFrom: optional(oneOf(...audiences)),
  messagesFrom: optional(oneOf(...audiences)),
  role: optional(oneOf(...roles)),
  permissions: optional(list(text())),
  previousUsername: optional(maybeText),
  usernameChangeAvailableAt: optional(maybeText),
}

/** A new role brings its permissions, if nothing else is said. */
const withPermissions = <T extends Partial<Member>>(fields: T) => ({
  ...(fields.role && { permissions: permissionsOf[fields.role] }),
  ...fields,
})

/**
 * An inviter can be named only when a member is made; the check for changes doesn't include it.
 */
const newMemberChecks = object({ ...fieldChecks, invitedBy: optional(uuid) })

export function memberControls(control: FastifyInstance, world: World) {
  const { members, logins } = world
  // Grows only when a body has no username, so the first two such members are member_1 and
  // member_2.
  let made = 0

  // `self` is the member being changed, who may send their own username or email again. Fields
  // that were not sent are skipped. Usernames go through `find`, which also matches ids, so a
  // username equal to the id of another member is refused too.
  function refuseDouble({ username, email }: Partial<Member>, self?: Member) {
    const others = [username && members.find(username), email && members.withEmail(email)]
    if (others.some(each => each && each !== self)) throw new Refusal(409, 'username_taken')
  }

  // The time counts from now, not from the end of the present subscription: 60000 leaves one
  // minute, whatever was left before. Zero is passed on as an end at this moment, and only
  // undefined leaves the subscription alone.
  const prolong = (member: Member, tavoPlusMs: number | undefined) => {
    if (tavoPlusMs !== undefined) world.part(Subscriptions).endAt(member, Date.now() + tavoPlusMs)
  }

  control.post('/members', async request => {
    // A request without a body is allowed and makes a member with nothing but defaults.
    const { tavoPlusMs, invitedBy, ...fields } = expect(newMemberChecks, request.body ?? {})
    refuseDouble(fields)
    const username = fields.username ?? `member_${++made}`
    // The sent fields are spread last, so that an email or display name from the body replaces the
    // one made from the username.
    const member = members.add({
      id: crypto.randomUUID(),
      email: `${username}@tavo.test`,
      displayName: username,
      username,
      ...withPermissions(fields),
    })
    if (invitedBy !== undefined) world.part(Invitations).join(members.get(invitedBy).id, member.id)
    prolong(member, tavoPlusMs)
    return {
      ...ownRecord(world, member, languageOf(request)),
      email: member.email,
      ...logins.open(member.id),
    }
  })

  control.patch<{ Params: { id: string } }>('/members/:id', async request => {
    const member = members.get(request.params.id)
    const { tavoPlusMs, ...fields } = expect(object(fieldChecks), request.body)
    // This stands before the change, so a refused request leaves the member as they were.
    refuseDouble(fields, member)
    world.change(member, withPermissions(fields))
    prolong(member, tavoPlusMs)
    return ownRecord(world, member, languageOf(request))
  })
}
