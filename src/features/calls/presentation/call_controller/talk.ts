import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { HeartbeatLoop } from '@/core/livekit/heartbeat_loop'
import { MediaOwnership } from '@/core/livekit/media_ownership'
import { ApiException } from '@/core/network/api_exception'
import type { JoinedCall } from '../../data/calls_repository'
import type { CallInfo } from '../../domain/call_info'
import type { CallMedia } from '../../domain/call_media'
import type { CallKind } from '../../domain/call_record'
import type { CallNeeds } from './call_needs'
import { endLost, endUnanswered, look } from './look'
import type { OneCall } from './one_call'

/**
 * Takes part in a call: opens microphone and camera, asks the service for the way into the room, joins it, and stays
 * there until the call is over. The devices come first: no phone rings, and nobody hears that the member has accepted,
 * while the browser still asks.
 */
export async function talk(
  call: OneCall,
  kind: CallKind,
  needs: CallNeeds,
  askIn: () => Promise<JoinedCall>,
) {
  const { farewells } = needs
  const media = await openMedia(call, kind === 'video', needs)
  // The service lets nobody call whose last call it still takes for open. Who answers a call need not wait for that.
  if (call.facts.asked) await call.still(farewells.said())
  call.learn({ isEntering: true })
  const joined = askIn()
  const ownership = joined.then(joined => ownershipOf(joined, call, needs))
  // Also when the service answers only after the end of the call.
  call.atEnd(() => {
    const owned = ownership.catch(() => undefined)
    if (!call.ending.isKnown) farewells.say(owned.then(each => each?.end()))
  })
  const { call: info, connection } = await call.still(joined)
  call.learn({ call: info })
  call.hear(info)
  if (call.facts.asked) endUnanswered(call, needs)
  await call.still(media.connect(connection))
  call.learn({ isJoined: true, ...(!call.facts.asked && { connectedAt: new Date() }) })
  await call.still((await ownership).confirm())
  stayThere(call, media, connection.connectionId, needs)
}

/** Opens camera and microphone for this call alone. They are given back whatever happens. */
async function openMedia(call: OneCall, isVideo: boolean, needs: CallNeeds) {
  const { capture, makeMedia } = needs
  const making = makeMedia()
  const reservation = capture.reserveForCall()
  call.atEnd(() => {
    const close = async () => (await making.catch(() => undefined))?.close()
    reservation.release(close).catch(error => reporter.reportError(error, 'releasing private capture'))
  })
  const [media] = await call.still(Promise.all([making, reservation.acquire()]))
  await call.still(media.openDevices(isVideo))
  call.atEnd(
    media.listen(event => {
      if (event !== 'devices') reporter.recordMessage(`call ${call.id}: media ${event}`)
      if (event === 'lost') void endLost(call, needs)
      else if (event === 'peerAway' || event === 'peerBack') call.learn({ isPeerThere: event === 'peerBack' })
      else call.learn()
    }),
  )
  call.learn({ media })
  call.atEnd(needs.askBeforeEnd())
  return media
}

function ownershipOf(
  { call: { id }, connection }: JoinedCall,
  call: OneCall,
  { service, sayEnd }: CallNeeds,
) {
  return new MediaOwnership(id, connection, {
    confirm: async connectionId => call.hear(await service.ready(id, connectionId)),
    abandon: connectionId => sayEnd({ callId: id, how: 'abandon', connectionId }),
    hangUp: connectionId => sayEnd({ callId: id, how: 'hangUp', connectionId }),
  })
}

/** Tells the service again and again that the member is there. Its answers bring what events may have missed. */
function stayThere(call: OneCall, media: CallMedia, connectionId: string | undefined, needs: CallNeeds) {
  const { service, limits } = needs
  const id = call.id!
  const heartbeats = new HeartbeatLoop<CallInfo>()
  const beat = (immediately: boolean) =>
    heartbeats.start({
      interval: limits().heartbeatIntervalMs,
      immediately,
      beat: async () => (media.isRoomConnected ? service.heartbeat(id, connectionId) : undefined),
      onResult: info => call.hear(info),
      onError: async error => {
        const code = error instanceof ApiException ? error.code : undefined
        if (code === 'call_elsewhere') return call.end(error as ApiException, { isKnown: true })
        if (!(error instanceof UserFacingError)) reporter.reportError(error, `call ${id} presence`)
        else reporter.recordMessage(`call ${id} presence not confirmed, will retry: ${error}`)
        if (code === 'call_not_active') await look(call, needs)
      },
    })
  beat(false)
  call.atEnd(() => heartbeats.stop())
  call.atEnd(media.listen(event => event === 'reconnected' && beat(true)))
}
