/*
 * Plays whole calls without a network or a browser. Stage joins a CallController to a scripted
 * service and to scripted devices, and a Weather decides how long each request, event and device
 * step takes and whether it fails. Requests change the scripted calls after a delay, and those
 * changes come back to the controller as events in a queue of their own, so answers and events can
 * overtake each other. The service also reads what the member is shown and notes requests that do
 * not fit it. A test drives the controller, the other member or the media, then looks at the shown
 * words, the faults and what is still held.
 */
import { CaptureCoordinator } from '@/core/livekit/capture_coordinator'
import { ApiException } from '@/core/network/api_exception'
import { after, wait } from '@/platform/time/timers'
import type { JoinedCall } from '../../data/calls_repository'
import type { CallInfo } from '../../domain/call_info'
import type { CallMedia, CallMediaEvent } from '../../domain/call_media'
import type { CallKind, CallStatus } from '../../domain/call_record'
import type { CallSession } from '../../domain/call_session'
import { CallController } from './call_controller'
import type { CallNeeds } from './call_needs'
import { Farewells } from './farewells'

const member = (id: string) => ({ id, displayName: id, isVerified: false, hasTavoPlus: false })
export const mira = member('mira')

/**
 * Shared by the scripted service and the controller. The service ends a ringing call as missed
 * after 45 s, while the phone's own limit in endUnanswered adds 15 s and comes at 60 s, so the
 * service normally comes first.
 */
export const limits = { ringTimeoutMs: 45_000, heartbeatIntervalMs: 10_000 }

/** How long each thing takes, in milliseconds, and what it fails with. */
export interface Weather {
  /**
   * Asked twice for a request, once for each way: with 10, the service acts after 10 ms and the
   * caller hears after 20 ms.
   */
  readonly delay: (what: string) => number
  /**
   * Asked after the delay, so the answer may change over time. For an event, a problem means that
   * it is lost; for 'peer', that the other one is not in the room on joining.
   */
  readonly problem: (what: string) => Error | undefined
}

/**
 * The status code matters: sayEnd takes an error with one for an answer and does not send again.
 */
const refusal = (code: string) => new ApiException({ statusCode: 409, code })

const elsewhere = 'another device'

interface ScriptedCall {
  info: CallInfo
  /**
   * The ids by which devices hold this call. Whoever is not listed here can neither keep the call
   * alive nor end it by leaving.
   */
  connections: string[]
  readonly stopRinging: () => void
}

/** The service's calls, with another member and another device of this one. */
class ScriptedCalls {
  readonly all: ScriptedCall[] = []
  /**
   * Collected instead of thrown, so that the call under test goes on and a test can look at them
   * afterwards.
   */
  readonly faults: string[] = []
  hear: CallController['hear'] = () => {}
  shown = () => ''
  #events: Promise<unknown> = Promise.resolve()
  readonly #waiting: (() => void)[] = []

  constructor(private readonly weather: Weather) {}

  get running() {
    return this.all.filter(({ info }) => info.status === 'ringing' || info.status === 'active')
  }

  /** The running calls in which this device takes part. */
  get joined() {
    return this.running.filter(({ connections }) => connections.some(each => each !== elsewhere))
  }

  readonly service: CallNeeds['service'] = {
    create: (userId, kind) => {
      if (this.shown() !== 'dialing') this.faults.push('a call that nobody wants')
      // Taken when the request is sent and compared when it arrives. A call joined at both moments
      // was not over when the next was asked for; one answered in between is just refused.
      const { joined } = this
      return this.#answer('create', () => {
        // What the member has answered since this was sent is no fault: the service refuses this one.
        const isFirst = (each: ScriptedCall) => joined.includes(each) || each.info.caller!.id === 'me'
        if (this.joined.some(isFirst)) this.faults.push('a call before the last one was over')
        if (this.running.length > 0) throw refusal('already_in_call')
        return this.#enter(this.#add(member('me'), member(userId), kind))
      })
    },
    accept: id => {
      if (this.shown() !== 'answering') this.faults.push('an answer that nobody wants')
      return this.#answer('accept', () => {
        const call = this.#find(id)
        // A call that was cancelled or missed while the answer was on its way is refused here.
        if (!this.running.includes(call)) throw refusal('call_not_ringing')
        this.#become(call, 'active')
        return this.#enter(call)
      })
    },
    ready: (id, connection) => this.#answer('ready', () => this.#alive(id, connection)),
    heartbeat: (id, connection) => this.#answer('heartbeat', () => this.#alive(id, connection)),
    get: id => this.#answer('get', () => this.#find(id).info),
    ringing: () =>
      this.#answer('ringing', () =>
        this.running
          .filter(({ info }) => info.status === 'ringing' && info.callee!.id === 'me')
          .map(({ info }) => ({ call: info, declineToken: 'token' })),
      ),
  }

  /** As an outbox does it: what gets no answer goes out again when there is hope. */
  readonly sayEnd: CallNeeds['sayEnd'] = async ({ callId, how, connectionId }) => {
    const say = () =>
      this.#answer(how, () =>
        how === 'decline' ? this.#end(this.#find(callId), 'declined') : this.#leave(callId, connectionId),
      )
    for (;;) {
      try {
        return await say()
      } catch (error) {
        // Only an ApiException without a status code counts as unheard. A refusal goes to the
        // caller, who must not wait for another try.
        if (!(error instanceof ApiException) || error.statusCode !== undefined) throw error
        // No timer wakes this: the request rests until hurry is called.
        await new Promise<void>(hope => this.#waiting.push(hope))
      }
    }
  }

  readonly hurry = async () => {
    // The list is emptied first, so a request that fails again waits for the next hurry instead of
    // being woken in this round.
    for (const hope of this.#waiting.splice(0)) hope()
  }

  /** What others do with the call that there is. */
  readonly others = {
    call: (kind: CallKind = 'audio') => {
      if (this.running.length === 0) this.#add(mira, member('me'), kind)
    },
    accept: () => this.#last('ringing', call => this.#become(call, 'active')),
    decline: () => this.#last('ringing', call => this.#end(call, 'declined')),
    hangUp: () => this.#last(undefined, call => this.#end(call)),
    /** Another device of the member takes the call. */
    takeOver: () =>
      this.#last(undefined, call => {
        // A call from the member that still rings at the other one has nothing to be taken over.
        if (call.info.callee!.id !== 'me' && call.info.status === 'ringing') return
        // Drops this device's connection. If the call was already active, no event follows, and
        // the device learns of it from the refusal of its next heartbeat.
        call.connections = [elsewhere]
        if (call.info.status === 'ringing') this.#become(call, 'active')
      }),
  }

  async #answer<T>(what: string, act: () => T): Promise<T> {
    await wait(this.weather.delay(what))
    const problem = this.weather.problem(what)
    // Thrown before the act: a request with a problem has changed nothing at the service.
    if (problem) throw problem
    try {
      return act()
    } finally {
      // In finally, so that a refusal takes as long on its way back as an answer.
      await wait(this.weather.delay(what))
    }
  }

  #add(caller: CallInfo['caller'], callee: CallInfo['callee'], kind: CallKind) {
    const info = {
      id: `call ${this.all.length + 1}`,
      conversationId: 'chat',
      kind,
      status: 'ringing' as const,
      createdAt: new Date(),
      caller: caller!,
      callee: callee!,
    }
    // The callback names a constant declared below it, which is set long before the timer fires.
    const stopRinging = after(limits.ringTimeoutMs, () => this.#end(call, 'missed'))
    const call: ScriptedCall = { info, connections: [], stopRinging }
    this.all.push(call)
    if (callee!.id === 'me') this.#tell('incoming', info)
    return call
  }

  #enter(call: ScriptedCall): JoinedCall {
    const connectionId = `connection ${call.connections.length + 1}`
    call.connections.push(connectionId)
    return { call: call.info, connection: { url: '', token: '', connectionId, replacing: false } }
  }

  #find(id: string) {
    return this.all.find(({ info }) => info.id === id)!
  }

  #last(status: CallStatus | undefined, act: (call: ScriptedCall) => void) {
    const call = this.running.at(-1)
    if (call && (status === undefined || call.info.status === status)) act(call)
  }

  #alive(id: string, connection: string | undefined) {
    const call = this.#find(id)
    // Refused only while the call runs. Once it is over, any device gets the final status and can
    // end the call by it.
    if (this.running.includes(call) && !call.connections.includes(connection!))
      throw refusal('call_elsewhere')
    return call.info
  }

  #leave(id: string, connection: string | undefined) {
    const call = this.#find(id)
    // A late farewell from a replaced connection must not end the call: after takeOver the list
    // holds only the other device, so 'connection 1' does nothing.
    if (call.connections.includes(connection!)) this.#end(call)
  }

  #end(call: ScriptedCall, how?: CallStatus) {
    // Farewell, ring timeout and the other member may all end the same call; the first one counts.
    if (!this.running.includes(call)) return
    this.#become(call, how ?? (call.info.status === 'ringing' ? 'cancelled' : 'ended'))
  }

  #become(call: ScriptedCall, status: CallStatus) {
    if (call.info.status === status) return
    // Otherwise an accepted call would still be ended as missed when the 45 s are up.
    call.stopRinging()
    // A new object, so that an answer already on its way keeps the status it was given with.
    call.info = { ...call.info, status }
    this.#tell(status === 'active' ? 'accepted' : 'ended', call.info)
  }

  /** Events arrive one after the other, as a line brings them. */
  #tell(kind: 'incoming' | 'accepted' | 'ended', call: CallInfo) {
    // The wait starts now, not when the event's turn comes. Two events sent together with delays
    // of 30 and 10 ms both arrive at about 30 ms, in the order they were sent.
    const arrival = wait(this.weather.delay(kind))
    this.#events = this.#events
      .then(() => arrival)
      .then(() => {
        if (!this.weather.problem(kind)) this.hear({ kind, call, declineToken: 'token' })
      })
  }
}

/** Microphone, camera and room without a browser. What they hold can be seen at any time. */
export class ScriptedMedia implements CallMedia {
  readonly videos = {}
  micOn = true
  cameraOn = false
  isOpen = false
  isRoomConnected = false
  #isJoined = false
  #isClosed = false
  /**
   * What was asked for last. Of two overlapping switches, on and then off, both end with off,
   * whichever step finishes first.
   */
  #wish = { mic: true, camera: false }
  readonly #listeners = new Set<(event: CallMediaEvent) => void>()

  constructor(
    private readonly weather: Weather,
    private readonly isPeerThere = () => true,
  ) {}

  /**
   * Listeners count too, and close does not remove them: whoever listened must also have stopped.
   */
  get isHolding() {
    return this.isOpen || this.isRoomConnected || this.#listeners.size > 0
  }

  async openDevices(video: boolean) {
    await this.#step('devices')
    this.isOpen = true
    this.cameraOn = video
    this.#wish.camera = video
  }

  async connect() {
    await this.#step('connect')
    // Set before the news of the other one, which tell drops for a room not yet joined.
    this.#isJoined = true
    this.isRoomConnected = true
    if (this.isPeerThere()) this.tell('peerBack')
  }

  async setMicrophone(on: boolean) {
    this.#wish.mic = on
    await this.#step('microphone')
    this.micOn = this.#wish.mic
    this.tell('devices')
  }

  async setCamera(on: boolean) {
    this.#wish.camera = on
    await this.#step('camera')
    this.cameraOn = this.#wish.camera
    this.tell('devices')
  }

  flipCamera = () => this.#step('flip')

  listen(heard: (event: CallMediaEvent) => void) {
    this.#listeners.add(heard)
    return () => void this.#listeners.delete(heard)
  }

  listenToVideos = () => () => {}

  tell(event: CallMediaEvent) {
    if (this.#isClosed || (event.startsWith('peer') && !this.#isJoined)) return
    // Changed before anybody is told, because listeners read the connection as soon as they hear.
    if (event === 'lost' || event === 'reconnecting') this.isRoomConnected = false
    if (event === 'reconnected') this.isRoomConnected = this.#isJoined
    // A copy, so listeners may come and go while they are being told.
    for (const heard of [...this.#listeners]) heard(event)
  }

  async close() {
    this.#isClosed = true
    this.isOpen = false
    this.isRoomConnected = false
  }

  async #step(what: string) {
    await wait(this.weather.delay(what))
    // Checked after the wait: a step that was under way when the media were closed fails, and
    // cannot open them again.
    if (this.#isClosed) throw new Error('The media were closed')
    const problem = this.weather.problem(what)
    if (problem) throw problem
  }
}

/** A member with their phone and the service. What happens takes as long as the weather says. */
export class Stage {
  readonly calls: ScriptedCalls
  readonly media: ScriptedMedia[] = []
  isInCall = false
  readonly controller: CallController

  constructor(weather: Partial<Weather> = {}) {
    const whole = { delay: () => 10, problem: () => undefined, ...weather }
    this.calls = new ScriptedCalls(whole)
    this.controller = new CallController({
      memberId: 'me',
      service: this.calls.service,
      sayEnd: this.calls.sayEnd,
      farewells: new Farewells(this.calls.hurry),
      makeMedia: async () => {
        await wait(whole.delay('load'))
        // Whether the other one is there is decided on joining. A caller who joins while it still
        // rings meets nobody, until a test tells 'peerBack'.
        const media = new ScriptedMedia(
          whole,
          () => !whole.problem('peer') && this.calls.running.at(-1)?.info.status === 'active',
        )
        this.media.push(media)
        return media
      },
      capture: new CaptureCoordinator(isInCall => (this.isInCall = isInCall)),
      limits: () => limits,
      askBeforeEnd: () => () => {},
      begun() {},
      canTalk: true,
    })
    // Set afterwards, because the controller needs the service first.
    this.calls.hear = this.controller.hear
    this.calls.shown = () => this.shown
  }

  /** What the member reads on the call screen. */
  get shown() {
    return words(this.controller.state)
  }
}

function words(session: CallSession) {
  switch (session.phase) {
    case 'active':
      // For example 'connected muted seen'.
      return [session.line, !session.micOn && 'muted', session.cameraOn && 'seen'].filter(Boolean).join(' ')
    case 'finished': {
      const { outcome } = session
      return typeof outcome === 'string'
        ? outcome
        : outcome instanceof ApiException
          ? (outcome.code ?? outcome.name)
          : outcome.name
    }
    default:
      // The service compares these words with 'dialing' and 'answering', so a renamed phase would
      // show up as faults.
      return session.phase
  }
}
