/*
 * Serves a member's subscription, their orders and their coin balance. An order is opened by PUT
 * under an id from the app, then paid or cancelled by POST; those two steps must carry a matching
 * idempotency key. Checkouts makes the decisions about orders, Subscriptions knows when one ends.
 */
import type { FastifyInstance, FastifyRequest } from 'fastify'
import { expect, object, oneOf, uuid } from '../../kit/checks'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Checkouts } from './checkouts'
import { Subscriptions } from './subscriptions'

interface ForOrder {
  Params: { id: string }
}

const orderChecks = object({ recipientId: uuid, months: oneOf(1, 12) })

/** Each step of an order has one key, so that it is taken once, also after a restart of the app. */
function checkKey({ headers, params }: FastifyRequest<ForOrder>, step: string) {
  // Order 7 would need subscription-payment-7 to be paid and subscription-cancel-7 to be
  // cancelled. A missing header differs as well and is refused.
  const expected = `subscription-${step}-${params.id}`
  if (headers['idempotency-key'] !== expected)
    throw new Refusal(400, 'invalid_request', {}, `The idempotency key must be ${expected}`)
}

export function subscriptionRoutes(v1: FastifyInstance, world: World) {
  const subscriptions = world.part(Subscriptions)
  const checkouts = world.part(Checkouts)

  v1.get('/subscriptions/me', async ({ memberId }) => {
    const end = subscriptions.endOf(world.members.get(memberId))
    // Without a subscription the end counts as 0, the difference is far below zero, and max turns
    // it into 0, hence inactive. Only a positive rest guarantees that end exists for the date
    // below.
    const remainingMs = Math.max(0, (end ?? 0) - Date.now())
    const active = remainingMs > 0
    return { active, expiresAt: active ? new Date(end!).toISOString() : null, remainingMs }
  })

  // The id is checked here because this request creates the order; the other routes only look it
  // up and answer 404 when it is unknown.
  v1.put<ForOrder>('/subscriptions/checkouts/:id', async ({ memberId, params, body }) =>
    checkouts.open(memberId, expect(uuid, params.id, 'the id of the order'), expect(orderChecks, body)),
  )
  v1.get<ForOrder>('/subscriptions/checkouts/:id', async ({ memberId, params }) =>
    checkouts.receiptOf(memberId, params.id),
  )
  v1.post<ForOrder>('/subscriptions/checkouts/:id/test-payment', async request => {
    // Tested before pay, so a wrong key changes nothing.
    checkKey(request, 'payment')
    return checkouts.pay(request.memberId, request.params.id)
  })
  v1.post<ForOrder>('/subscriptions/checkouts/:id/cancel', async request => {
    checkKey(request, 'cancel')
    return checkouts.cancel(request.memberId, request.params.id)
  })

  v1.get('/users/me/wallet', async ({ memberId }) => ({ balance: world.members.get(memberId).coins }))
}
