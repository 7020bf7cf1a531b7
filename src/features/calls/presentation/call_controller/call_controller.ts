import { endingsProvider } from '@/app/widgets/dialogs/endings'
import { sessionGenerationProvider, sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { UserFacingError } from '@/core/errors/user_facing_error'
import { Interruptions } from '@/core/interruptions'
import { present } from '@/core/json'
import { localizationsProvider } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { captureCoordinatorProvider } from '@/core/livekit/capture_coordinator'
import { openPagesProvider } from '@/core/navigation/open_pages'
import { farewells } from '@/core/outbox/farewells'
import { keepTrue, Upkeep } from '@/core/values/upkeep'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { Controller, controllerProvider } from '@/platform/container/container'
import { sameMembers } from '@/platform/container/same_members'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { after } from '@/platform/time/timers'
import { type CallEvent, callEventsProvider } from '../../data/call_events'
import { callMediaFactoryProvider } from '../../data/call_media_factory'
import { callsRepositoryProvider, type JoinedCall } from '../../data/calls_repository'
import { type IncomingCallInfo, peerOf } from '../../domain/call_info'
import { callLimitsProvider } from '../../domain/call_limits'
import type { CallMedia } from '../../domain/call_media'
import type { CallKind } from '../../domain/call_record'
import { type CallSession, incomingCallEndOf } from '../../domain/call_session'
import type { PhoneCallAction } from '../../domain/phone_calls'
import { showCallScreen } from '../call_pages'
import { phoneCallsProvider } from '../phone_calls'
import { callEndParcels } from './call_ends'
import type { CallNeeds } from './call_needs'
import { Farewells } from './farewells'
import { ask, endUnanswered } from './look'
import { type Facts, OneCall } from './one_call'
import { talk } from './talk'

/** In milliseconds: how long the end of a call stays on the screen. The text of an error takes longer to read. */
const epilogue = { end: 2_000, reason: 4_000 }
/** In milliseconds: how long the call screen waits for a call, when the app was opened for one. */
const patience = 5_000

const endQuestion = texts({
  en: { title: 'End the call?', confirm: 'End' },
  ru: { title: 'Завершить звонок?', confirm: 'Завершить' },
})

const callerOf = ({ peer }: Facts) => peer?.id ?? ''

/** The one truth about the member's call; there is at most one. */
export class CallController extends Controller<CallSession> {
  readonly #needs: CallNeeds
  /** The ids of calls that have rung: none rings twice, however many ways report it, and however late. */
  readonly #hasRung = new Set<string>()
  /** Each caller is a kind of their own. */
  readonly #interruptions = new Interruptions()
  /** A call that has rung on this phone before the member came to the app: it may be seen there at once. */
  #isLookedFor: string | undefined
  #call: OneCall | undefined
  /** Somebody has called during another one. */
  #isWaitedFor = false
  /** When the service was last asked for calls, by `performance.now()`. */
  #lookedAt = Number.NEGATIVE_INFINITY
  readonly upkeep = new Upkeep(doubtedAt => (this.#lookedAt <= doubtedAt ? this.#look : undefined))
  #cancel = () => {}
  #hasLooked = () => {}
  readonly #stopWaiting: () => void
  /** Settles with the first call, or when the app knows that nobody has called before it was opened. */
  readonly looked = new Promise<void>(looked => {
    this.#hasLooked = looked
  })

  constructor(needs: CallNeeds) {
    super({ phase: 'idle' })
    this.#needs = needs
    this.#stopWaiting = after(patience, () => this.#hasLooked())
  }

  // ---- what the member does ----

  readonly startCall = async (peer: UserSummary, kind: CallKind) => {
    if (this.state.phase !== 'idle') return
    this.#interruptions.welcome(peer.id)
    const call = this.#begin({ asked: { peer, kind }, peer })
    await this.#talk(call, kind, () => this.#needs.service.create(peer.id, kind))
  }

  readonly accept = async () => {
    const call = this.#call
    if (!call?.isRinging) return
    this.#refuseUnlessEntered(call, call.id!)
    this.#interruptions.welcome(callerOf(call.facts))
    call.learn({ isAccepted: true })
    await this.#answer(call)
  }

  readonly decline = () => {
    if (!this.#call?.isRinging) return
    this.#interruptions.leaveAlone(callerOf(this.#call.facts))
    this.#refuse(this.#call.id!)
    this.#call.end(undefined)
  }

  readonly hangUp = () => {
    const { phase } = this.state
    // The member doesn't wait any longer for the call that they have opened the app for.
    if (phase === 'idle') return this.#hasLooked()
    if (phase === 'incoming') return this.decline()
    if (this.#isBusy) reporter.recordMessage(`call ${this.#call!.id}: hang-up requested`)
    this.#call?.end(phase === 'dialing' ? 'cancelled' : 'ended')
  }

  /** Nobody may be heard against their will: a microphone that stays on ends the call. */
  readonly toggleMicrophone = () => {
    const call = this.#call
    return this.#change(async media => {
      try {
        await media.setMicrophone(!media.micOn)
      } catch (error) {
        if (!media.micOn) throw error
        reporter.reportError(error, 'changing call microphone')
        call!.end('connectionLost')
      }
    })
  }

  readonly toggleCamera = () => this.#change(media => media.setCamera(!media.cameraOn))
  readonly flipCamera = () => this.#change(media => media.flipCamera())

  // ---- what is heard of calls ----

  readonly hear = (event: CallEvent) => {
    if (event.kind === 'incoming') return this.#ring(event)
    this.#hasRung.add(event.call.id)
    this.#call?.hear(event.call)
  }

  /** Whether the app has rung for this call, or need not any more. */
  readonly hasRung = (callId: string) => this.#hasRung.has(callId)

  /** What was pressed on a notification. The app may not know of the call yet. */
  readonly act = async ({ callId, kind }: PhoneCallAction) => {
    if (kind === 'look') {
      this.#isLookedFor = callId
      return this.catchUp()
    }
    reporter.recordMessage(`call ${callId}: system action ${kind}`)
    const isRinging = this.#call?.isRinging && this.#call.id === callId
    this.#hasRung.add(callId)
    if (isRinging) return kind === 'answer' ? this.accept() : this.decline()
    if (kind === 'decline' || this.#isBusy) return
    const call = this.#begin({ isAccepted: true })
    this.#refuseUnlessEntered(call, callId)
    await call.run(async () => {
      const info = await call.still(this.#needs.service.get(callId))
      call.learn(present({ call: info, peer: peerOf(info, this.#needs.memberId) }))
      if (info.status === 'ringing') return this.#answer(call)
      call.end(info.status === 'active' ? undefined : incomingCallEndOf(info.status), { isKnown: true })
    })
  }

  /** Something may have happened that was not heard: a call that rings, or what became of this one. */
  readonly catchUp = () => this.#look().catch(error => this.upkeep.failed(error))

  readonly #look = async () => {
    void this.#needs.farewells.said()
    this.#lookedAt = performance.now()
    try {
      if (this.#isBusy) return await ask(this.#call!, this.#needs)
      for (const each of await this.#needs.service.ringing()) if (this.isCurrent) this.#ring(each)
    } catch (error) {
      if (!(error instanceof UserFacingError)) throw error
      reporter.recordMessage(`calls not checked with the server: ${error}`)
      this.#lookedAt = Number.NEGATIVE_INFINITY
      throw error
    } finally {
      this.#hasLooked()
    }
  }

  /** The page closes. What rings goes on without it. */
  readonly leave = () => {
    if (this.state.phase !== 'incoming') this.hangUp()
  }

  override dispose() {
    this.leave()
    this.#call?.end(undefined)
    this.#cancel()
    this.#interruptions.dispose()
    this.upkeep.stop()
    this.#stopWaiting()
  }

  // ---- inside ----

  get #isBusy() {
    return this.#call !== undefined && !this.#call.isOver
  }

  #ring({ call: info, declineToken }: IncomingCallInfo) {
    if (this.#hasRung.has(info.id)) return
    if (this.#isBusy) {
      this.#isWaitedFor = true
      return
    }
    const facts = present({ call: info, peer: peerOf(info, this.#needs.memberId), declineToken })
    const caller = callerOf(facts)
    if (info.id !== this.#isLookedFor && !this.#interruptions.mayCome(caller, this.catchUp)) return
    // Who calls by voice in place of video calls again at once. Without pause, that leaves no time to refuse them.
    this.#interruptions.passes(caller)
    this.#hasRung.add(info.id)
    const call = this.#begin(facts)
    if (!this.#needs.canTalk) return call.end('couldNotConnect')
    endUnanswered(call, this.#needs)
  }

  #answer(call: OneCall) {
    const { id, kind } = call.facts.call!
    return this.#talk(call, kind, () => this.#needs.service.accept(id))
  }

  async #talk(call: OneCall, kind: CallKind, enter: () => Promise<JoinedCall>) {
    if (!this.#needs.canTalk) return call.end('couldNotConnect')
    await call.run(() => talk(call, kind, this.#needs, enter))
  }

  /**
   * Whoever has accepted, and can't come or no longer wants to, keeps nobody waiting. If only the line has failed, it
   * rings again.
   */
  #refuseUnlessEntered(call: OneCall, id: string) {
    call.atEnd(() => {
      const { isKnown, isUnheard } = call.ending
      if (isUnheard) {
        this.#hasRung.delete(id)
        this.upkeep.mayHaveChanged()
      } else if (!isKnown && !call.facts.isEntering) this.#refuse(id)
    })
  }

  #refuse(id: string) {
    this.#needs.farewells.say(this.#needs.sayEnd({ callId: id, how: 'decline' }))
  }

  async #change(turn: (media: CallMedia) => Promise<void>) {
    const call = this.#call
    const { media } = call?.facts ?? {}
    if (!media || !this.#isBusy) return
    try {
      await turn(media)
    } catch (error) {
      if (!call!.isOver) throw error
    }
  }

  #begin(facts: Facts) {
    this.#cancel()
    const call = new OneCall(facts, () => this.#show(call.session))
    call.atEnd(() => {
      if (this.#isWaitedFor) void this.catchUp()
      this.#isWaitedFor = false
    })
    this.#call = call
    this.#show(call.session)
    this.#hasLooked()
    this.#needs.begun()
    return call
  }

  #show(session: CallSession) {
    if (sameMembers(session, this.state)) return
    this.state = session
    if (session.phase !== 'finished') return
    const time = typeof session.outcome === 'string' ? epilogue.end : epilogue.reason
    this.#cancel = after(time, () => this.#show({ phase: 'idle' }))
  }
}

/** Each sign-in has a controller of its own: who signs out, or changes to another account or window, hangs up. */
export const callControllerProvider = controllerProvider(
  'callController',
  ref => {
    ref.watch(sessionGenerationProvider)
    const memberId = ref.watch(sessionUserIdProvider)
    const lifecycle = ref.watch(lifecycleProvider)
    const phone = ref.watch(phoneCallsProvider)
    const ends = farewells(ref, callEndParcels)
    const controller = new CallController({
      memberId: memberId ?? '',
      service: ref.watch(callsRepositoryProvider),
      sayEnd: ends.say,
      farewells: new Farewells(ends.said),
      makeMedia: ref.watch(callMediaFactoryProvider),
      capture: ref.watch(captureCoordinatorProvider),
      limits: () => ref.read(callLimitsProvider),
      askBeforeEnd: () =>
        ref.read(endingsProvider.controller).add(() => ref.read(localizationsProvider).of(endQuestion)),
      begun() {
        const nav = ref.read(openPagesProvider)()
        if (nav) showCallScreen(nav, controller.state.phase)
      },
      canTalk: phone.isSetUp,
    })
    if (memberId === undefined) return controller
    ref.onDispose(ref.watch(callEventsProvider).listen(controller.hear))
    ref.onDispose(phone.listen(action => void controller.act(action)))
    ref.onDispose(lifecycle.listen(() => lifecycle.state === 'frozen' && controller.leave()))
    keepTrue(ref, controller)
    // A call that was accepted on its notification does not ring any more.
    void phone.look().then(() => controller.upkeep.mayHaveChanged())
    return controller
  },
  { keepAlive: true },
)
