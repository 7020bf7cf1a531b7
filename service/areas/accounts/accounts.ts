import { randomInt } from 'node:crypto'
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { expect, integer, nullable, object, oneOf, optional, text, uuid } from '../../kit/checks'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { findCity } from '../cities/cities'
import { Sanctions } from '../moderation/sanctions'
import { genders, nationalities } from '../people/members'
import { Invitations } from './invitations'
import type { Platform } from './logins'

const codeSeconds = 600
const resendSeconds = 30
const registrationSeconds = 1800
const triesForOneCode = 5

const emailPattern = /^[^\s@]+@[^\s@]+\.[^\s@.]+$/
/** Nobody can have these. */
export const reservedUsernames = new Set([
  'admin',
  'moderator',
  'support',
  'help',
  'tavo',
  'security',
  'me',
  'root',
])

interface Mail {
  to: string
  code: string
  sentAt: string
}

interface Challenge {
  code: string
  sentAt: number
  triesLeft: number
}

const platform = oneOf('android')
const codeChecks = object({ email: text({ max: 254 }) })
const verifyChecks = object({ email: text({ max: 254 }), code: text({ max: 20 }), platform })
const tokenChecks = object({ refreshToken: text({ min: 1, max: 500 }) })
const registerChecks = object({
  registrationToken: text({ min: 1, max: 100 }),
  inviteCode: text({ min: 1, max: 100 }),
  displayName: text({ max: 1000 }),
  username: text({ max: 1000 }),
  birthDate: text({ pattern: /^\d{4}-\d\d-\d\d$/ }),
  gender: oneOf(...genders),
  cityId: optional(integer(1)),
  nationality: optional(oneOf(...nationalities)),
  platform,
})

function ageOf(birthDate: string) {
  const today = new Date().toISOString()
  return (
    Number(today.slice(0, 4)) -
    Number(birthDate.slice(0, 4)) -
    (today.slice(5, 10) < birthDate.slice(5) ? 1 : 0)
  )
}

function isDate(text: string) {
  return (
    !Number.isNaN(Date.parse(text)) && new Date(text).toISOString().startsWith(text) && text >= '1900-01-01'
  )
}

export class Accounts {
  readonly #challenges = new Map<string, Challenge>()
  readonly #registrations = new Map<string, { email: string; until: number }>()
  readonly mails: Mail[] = []

  readonly #sanctions: Sanctions

  constructor(private readonly world: World) {
    this.#sanctions = world.part(Sanctions)
  }

  sendCode(given: string) {
    const email = given.trim().toLowerCase()
    if (!emailPattern.test(email)) throw new Refusal(400, 'invalid_email')
    const before = this.#challenges.get(email)
    const resendIn = before ? Math.ceil((before.sentAt - Date.now()) / 1000) + resendSeconds : 0
    if (resendIn > 0) throw new Refusal(429, 'resend_cooldown', { resendIn })

    const { codeLength } = this.world.config.rules.auth
    const code = String(randomInt(10 ** codeLength)).padStart(codeLength, '0')
    this.#challenges.set(email, { code, sentAt: Date.now(), triesLeft: triesForOneCode })
    this.mails.push({ to: email, code, sentAt: new Date().toISOString() })
    this.world.tell(`Mail to ${email}: your Tavo code is ${code}`)
    return { expiresIn: codeSeconds, resendIn: resendSeconds }
  }

  verify(given: string, code: string, platform: Platform) {
    const email = given.trim().toLowerCase()
    const challenge = this.#challenges.get(email)
    if (!challenge || challenge.sentAt + codeSeconds * 1000 < Date.now())
      throw new Refusal(400, 'code_expired')
    if (challenge.triesLeft === 0) throw new Refusal(429, 'too_many_attempts')
    if (challenge.code !== code) {
      challenge.triesLeft--
      throw challenge.triesLeft === 0 ? new Refusal(429, 'too_many_attempts') : new Refusal(400, 'wrong_code')
    }

    const member = this.world.members.withEmail(email)
    if (member) this.#sanctions.check(member.id, 'BAN')
    this.#challenges.delete(email)
    if (member) return { status: 'authorized', ...this.world.logins.open(member.id, platform) }
    const registrationToken = crypto.randomUUID()
    this.#registrations.set(registrationToken, { email, until: Date.now() + registrationSeconds * 1000 })
    return { status: 'registration_required', registrationToken }
  }

  register(form: ReturnType<typeof registerChecks>, platform: Platform) {
    const { members, logins, config } = this.world
    const rules = config.rules.profile
    const registration = this.#registrations.get(form.registrationToken)
    if (!registration || registration.until < Date.now()) throw new Refusal(400, 'registration_expired')
    const invitations = this.world.part(Invitations)
    const invitation = invitations.find(form.inviteCode)

    const displayName = form.displayName.trim()
    expect(text({ min: 1, max: rules.displayNameMax }), displayName, 'displayName')
    if (!isDate(form.birthDate)) throw new Refusal(400, 'invalid_request', {}, 'birthDate is no date')
    if (ageOf(form.birthDate) < rules.minAge) throw new Refusal(400, 'too_young', { minAge: rules.minAge })
    const pattern = new RegExp(rules.usernamePattern)
    expect(text({ min: rules.usernameMin, max: rules.usernameMax, pattern }), form.username, 'username')
    if (reservedUsernames.has(form.username)) throw new Refusal(409, 'username_reserved')
    if (members.isTaken(form.username)) throw new Refusal(409, 'username_taken')
    if (form.cityId !== undefined && !findCity(form.cityId)) throw new Refusal(400, 'city_not_found')

    const { username, birthDate, gender, cityId = null, nationality = null } = form
    const { email } = registration
    const id = crypto.randomUUID()
    members.add({ id, email, displayName, username, birthDate, gender, cityId, nationality })
    this.#registrations.delete(form.registrationToken)
    invitations.use(invitation, id)
    return logins.open(id, platform)
  }

  /** New tokens for a login. A member who was shut out hears why, and until when. */
  refresh(refreshToken: string) {
    const tokens = this.world.logins.refresh(refreshToken)
    if (tokens) return tokens
    const memberId = this.world.logins.endedWith(refreshToken)
    if (memberId !== undefined) this.#sanctions.check(memberId, 'BAN')
    throw new Refusal(401, 'unauthorized')
  }
}

/** In its forms the app always says "android": the header knows better. */
const platformOf = ({ headers }: FastifyRequest): Platform =>
  headers['x-app-platform'] === 'ios' ? 'ios' : 'android'

export function accountRoutes(v1: FastifyInstance, world: World) {
  const { logins, members } = world
  const accounts = world.part(Accounts)
  const invitations = world.part(Invitations)
  const config = { open: true }

  v1.post('/auth/code', { config }, async request =>
    accounts.sendCode(expect(codeChecks, request.body).email),
  )

  v1.post('/auth/verify', { config }, async request => {
    const { email, code } = expect(verifyChecks, request.body)
    return accounts.verify(email, code, platformOf(request))
  })

  v1.post('/auth/register', { config }, async request =>
    accounts.register(expect(registerChecks, request.body), platformOf(request)),
  )

  v1.post('/auth/refresh', { config }, async request =>
    accounts.refresh(expect(tokenChecks, request.body).refreshToken),
  )

  v1.post('/auth/logout', { config }, async request => {
    logins.close(expect(tokenChecks, request.body).refreshToken)
    return {}
  })

  v1.get<{ Params: { code: string } }>('/invites/:code', { config }, async request => {
    const inviter = members.find(invitations.find(request.params.code).inviterId ?? '')
    return { inviter: inviter ? members.summary(inviter) : null }
  })
  v1.post('/invites', async ({ memberId }) => invitations.mine(memberId))
  v1.post('/invites/renew', async ({ memberId }) => invitations.renew(memberId))
  v1.get<{ Querystring: { cursor?: string } }>('/invites/joined', async ({ memberId, query }) => {
    const page = invitations.joined(memberId, query.cursor)
    return { ...page, items: members.summaries(page.items) }
  })
}

const loginChecks = object({ username: text({ min: 1 }) })
const expireChecks = nullable(object({ memberId: optional(uuid) }))

export function accountControls(control: FastifyInstance, world: World) {
  const { logins, members } = world
  const { mails } = world.part(Accounts)
  control.get<{ Querystring: { to?: string } }>('/mail', async request => {
    const to = request.query.to?.trim().toLowerCase()
    const mail = mails.findLast(each => to === undefined || each.to === to)
    if (!mail) throw new Refusal(404, 'not_found', {}, 'No such mail was sent')
    return mail
  })

  control.post('/logins', async request => {
    const member = members.find(expect(loginChecks, request.body).username)
    if (!member) throw new Refusal(404, 'not_found', {}, 'There is no such member')
    return logins.open(member.id)
  })

  control.delete<{ Querystring: { memberId: string } }>('/logins', async ({ query }) => {
    logins.closeAll(members.get(query.memberId).id)
    return {}
  })

  control.post('/tokens/expire', async request => {
    const memberId = expect(expireChecks, request.body ?? null)?.memberId
    logins.expire(memberId ? [memberId] : Array.from(members.all, each => each.id))
    return {}
  })
}
