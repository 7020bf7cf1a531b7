import { Attempt } from '@/core/attempt'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { present } from '@/core/json'
import { ApiException, isFinal } from '@/core/network/api_exception'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { after } from '@/platform/time/timers'
import type { CallInfo } from '../../domain/call_info'
import type { CallMedia } from '../../domain/call_media'
import type { CallKind } from '../../domain/call_record'
import {
  type CallActive,
  type CallEnd,
  type CallSession,
  callEndOf,
  incomingCallEndOf,
} from '../../domain/call_session'

/** All that is known of a call. */
export interface Facts {
  /** What the member asked for; somebody else calls when absent. */
  readonly asked?: { readonly peer: UserSummary; readonly kind: CallKind }
  readonly call?: CallInfo
  /** Nobody, when their account is gone. */
  readonly peer?: UserSummary
  readonly declineToken?: string
  readonly isAccepted?: boolean
  /** The service has been asked for the way into its room. */
  readonly isEntering?: boolean
  /** Known once camera and microphone are open. */
  readonly media?: CallMedia
  readonly isJoined?: boolean
  /** Whether the other one is in the room. Unknown until they have come for the first time. */
  readonly isPeerThere?: boolean
  /** The room is gone for good, perhaps because the call is over. */
  readonly isRoomGone?: boolean
  /** Since when both talk, by the clock of this phone. */
  readonly connectedAt?: Date
}

/** Undefined for a call that goes on, or was refused, on another device: nothing is shown of its end. */
export type Outcome = CallEnd | UserFacingError | undefined

interface Ending {
  /** The service has ended it, or has it on another device: there is nothing to tell it. */
  readonly isKnown?: boolean
  /** The service could not be reached: nobody has been told anything, and the call may go on without the member. */
  readonly isUnheard?: boolean
}

/** In milliseconds: when a call ends so soon after somebody has left the room, they have hung up. */
const farewell = 2_000

/**
 * One call, from its first sign to its end. What is shown follows from its facts alone, whatever they were when
 * something began.
 */
export class OneCall extends Attempt {
  #facts: Facts
  #outcome: Outcome
  /** Known once it is over. */
  ending: Ending = {}
  /** Since when one of both does not reach the room. */
  #apartSince: number | undefined

  constructor(
    facts: Facts,
    private readonly changed: () => void,
  ) {
    super()
    this.#facts = facts
  }

  get facts() {
    return this.#facts
  }

  /** Unknown until the service has answered. */
  get id() {
    return this.#facts.call?.id
  }

  get isRinging() {
    return !(this.isOver || this.#facts.asked || this.#facts.isAccepted)
  }

  get session(): CallSession {
    const { asked, call, peer, declineToken, isAccepted, media, isJoined, connectedAt } = this.#facts
    if (this.isOver)
      return this.#outcome
        ? present({ phase: 'finished' as const, call, peer, outcome: this.#outcome })
        : { phase: 'idle' }
    const micOn = media?.micOn ?? true
    if (isJoined) {
      const { cameraOn } = media!
      const active = { phase: 'active' as const, call: call!, media: media!, micOn, cameraOn }
      return present({ ...active, peer, line: this.#line, isAlone: this.#isApart, connectedAt })
    }
    if (asked) return present({ phase: 'dialing' as const, ...asked, call, micOn })
    if (isAccepted) return present({ phase: 'answering' as const, call, peer, micOn })
    return present({ phase: 'incoming' as const, call: call!, peer, declineToken: declineToken! })
  }

  get #line(): CallActive['line'] {
    const { asked, media, connectedAt, isPeerThere, isRoomGone } = this.#facts
    if (!media!.isRoomConnected && (!isRoomGone || this.#isTornApart)) return 'reconnecting'
    // Who accepts comes into the room a moment later: until then, it is still "calling".
    if (asked && !(connectedAt && isPeerThere !== undefined)) return 'calling'
    // Who calls by a bad line comes into the room after the one who has accepted.
    if (isPeerThere === undefined) return 'connecting'
    // Nobody reads that a call reconnects which the other one has just ended.
    return isPeerThere || !this.#isTornApart ? 'connected' : 'reconnecting'
  }

  learn(news: Facts = {}) {
    if (this.isOver) return
    this.#facts = { ...this.#facts, ...news }
    if (!this.#isApart) this.#apartSince = undefined
    else if (this.#apartSince === undefined) {
      this.#apartSince = Date.now()
      this.atEnd(after(farewell + 1, () => this.learn()))
    }
    this.changed()
  }

  get #isApart() {
    const { isJoined, media, connectedAt, isPeerThere } = this.#facts
    if (!isJoined) return false
    return !media!.isRoomConnected || (connectedAt !== undefined && isPeerThere === false)
  }

  /** Whether a lost line has ended the call. Who hangs up leaves the room, too, but only a moment before the end. */
  get #isTornApart() {
    return this.#apartSince !== undefined && Date.now() - this.#apartSince > farewell
  }

  /** What the service says of a call, by whatever road and however late. */
  hear(call: CallInfo) {
    const { asked, connectedAt } = this.#facts
    if (this.isOver || call.id !== this.id || call.status === 'ringing') return
    if (call.status !== 'active') {
      const endOf = this.isRinging ? incomingCallEndOf : callEndOf
      this.#facts = { ...this.#facts, call }
      this.end(this.#isTornApart ? 'connectionLost' : endOf(call.status), { isKnown: true })
    }
    // The member has accepted on another device.
    else if (this.isRinging) this.end(undefined, { isKnown: true })
    else if (asked && !connectedAt) this.learn({ call, connectedAt: new Date() })
  }

  override end(outcome?: Outcome, ending: Ending = {}) {
    if (this.isOver) return
    this.#outcome = outcome
    this.ending = ending
    super.end()
    this.changed()
  }

  /** A failure ends the call. */
  async run(work: () => Promise<void>): Promise<void> {
    try {
      await work()
    } catch (error) {
      if (this.isOver) return
      if (error instanceof UserFacingError)
        return this.end(error, { isUnheard: error instanceof ApiException && !isFinal(error) })
      reporter.reportError(error, this.#facts.asked ? 'starting call' : 'answering call')
      this.end('couldNotConnect')
    }
  }
}
