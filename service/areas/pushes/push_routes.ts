/*
 * Lets members register devices for pushes, and lets the control side read, clear and send them. A
 * registration ties a token to the member and login of the request; a push from the control side
 * goes straight to Pushes, past the notification settings that the Announcer asks.
 */
import type { FastifyInstance } from 'fastify'
import { expect, flag, object, record, text, uuid } from '../../kit/checks'
import { Refusal } from '../../kit/refusal'
import type { PushData, Pushes } from './pushes'

/**
 * A token is a JSON object, such as a browser's subscription, or a name after local:. The shortest
 * of the latter has 6 + 1 = 7 characters, which is the minimum. The s flag lets the dot cross line
 * breaks, so indented JSON passes too.
 */
const tokenChecks = object({
  token: text({ min: 7, pattern: /^(\{.*\}|local:.+)$/s }),
  subscriptionAlerts: flag,
})
const pushChecks = object({ memberId: uuid, data: record })

export function pushRoutes(v1: FastifyInstance, pushes: Pushes, key: string | null) {
  v1.get('/push/key', { config: { open: true } }, async () => ({ key }))
  v1.put('/push/token', async ({ memberId, loginId, body }) => {
    // The login is kept along with the member, so that signing out can end the token.
    pushes.register(expect(tokenChecks, body).token, { memberId, loginId })
    return {}
  })
}

interface OfMember {
  Querystring: { memberId?: string }
}

export function pushControls(control: FastifyInstance, pushes: Pushes) {
  control.get<OfMember>('/pushes', async ({ query }) =>
    pushes
      .sent(query.memberId)
      .map(({ token, data, at }) => ({ token, data, time: new Date(at).toISOString() })),
  )
  control.delete<OfMember>('/pushes', async ({ query }) => {
    pushes.forgetSent(query.memberId)
    return {}
  })
  control.post('/pushes', async ({ body }) => {
    const { memberId, data } = expect(pushChecks, body)
    // Makes the cast to PushData below true, as the check of the body asks only for a record.
    if (!Object.values(data).every(each => typeof each === 'string'))
      throw new Refusal(400, 'invalid_request', {}, 'A push brings nothing but texts')
    pushes.push(memberId, data as PushData)
    return {}
  })
}
