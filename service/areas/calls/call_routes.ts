/*
 * Opens Calls to the app over HTTP. Routes with a body check it first; Calls then decides whether
 * this member may act on this call, and most answers are the view that both sides share. Creating
 * or accepting a call gives the device a connection id, with which it later reports that it is
 * ready, sends heartbeats and hangs up.
 */
import type { FastifyInstance } from 'fastify'
import { expect, nullable, object, oneOf, optional, text, uuid } from '../../kit/checks'
import { pageAfter } from '../../kit/paging'
import type { World } from '../../world'
import { callKinds } from '../chats/chats'
import { callView } from './call_view'
import { type Call, Calls } from './calls'

interface ForCall {
  Params: { id: string }
}

const protocol = oneOf('presence-v1')
const createChecks = object({ userId: uuid, kind: oneOf(...callKinds), protocol })
const acceptChecks = object({ protocol })
const declineChecks = object({ declineToken: optional(text()) })
const connectionChecks = object({ connectionId: uuid })
/**
 * Null means the device that counts for the member. To be ready or to abandon concerns one certain
 * device, so those routes insist on an id.
 */
const maybeConnectionChecks = object({ connectionId: nullable(uuid) })

export function callRoutes(v1: FastifyInstance, world: World) {
  const calls = world.part(Calls)
  const view = (call: Call) => callView(world, call)

  v1.get<{ Querystring: { cursor?: string } }>('/calls', async ({ memberId, query }) => {
    // The cursor is the id of a call, which sorts by time just as the list does.
    const page = pageAfter(calls.listOf(memberId), query.cursor, each => each.id)
    return { ...page, items: page.items.map(view) }
  })
  // Only the callee finds a call here, so the caller does not learn the decline token.
  v1.get('/calls/ringing', async ({ memberId }) => ({
    items: calls.ringingFor(memberId).map(each => ({ call: view(each), declineToken: each.declineToken })),
  }))
  v1.get<ForCall>('/calls/:id', async ({ memberId, params }) => view(calls.of(memberId, params.id)))

  v1.post('/calls', async request => {
    const { userId, kind } = expect(createChecks, request.body)
    const { call, connection } = calls.create(request, userId, kind)
    return { call: view(call), connection }
  })
  v1.post<ForCall>('/calls/:id/accept', async request => {
    expect(acceptChecks, request.body)
    const { call, connection } = calls.accept(request, request.params.id)
    return { call: view(call), connection }
  })
  v1.post<ForCall>('/calls/:id/decline', { config: { open: 'unless signed in' } }, async request => {
    // A signed-in callee may send no body at all; without a login the token must match that of the
    // call.
    const { declineToken } = expect(declineChecks, request.body ?? {})
    const { memberId, params } = request
    calls.decline(params.id, memberId ? { memberId } : { declineToken })
    return {}
  })
  v1.post<ForCall>('/calls/:id/ready', async ({ memberId, params, body }) =>
    view(calls.ready(memberId, params.id, expect(connectionChecks, body).connectionId)),
  )
  v1.post<ForCall>('/calls/:id/heartbeat', async ({ memberId, params, body }) =>
    view(calls.heartbeat(memberId, params.id, expect(maybeConnectionChecks, body).connectionId)),
  )
  v1.post<ForCall>('/calls/:id/hangup', async ({ memberId, params, body }) => {
    calls.hangUp(memberId, params.id, expect(maybeConnectionChecks, body).connectionId)
    return {}
  })
  // A device that takes the call over gives up before it counts: the earlier one goes on.
  v1.post<ForCall>('/calls/:id/abandon', async ({ memberId, params, body }) => {
    // For a device that is still coming, hangUp removes just its connection. A null id would pick
    // the counting device instead and end the call.
    calls.hangUp(memberId, params.id, expect(connectionChecks, body).connectionId)
    return {}
  })
}
