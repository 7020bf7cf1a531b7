import { sessionGenerationProvider } from '@/core/auth/session'
import { Interruptions } from '@/core/interruptions'
import { type Json, present } from '@/core/json'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import { isFinal } from '@/core/network/api_exception'
import { newsEvents } from '@/core/push/news_line'
import { keepTrue, Upkeep } from '@/core/values/upkeep'
import { faceOf } from '@/features/people/domain/user_summary'
import { Controller, controllerProvider } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { readInvited } from '../../data/live_events'
import { liveRepositoryProvider } from '../../data/live_repository'
import { type CallOnStage, longestCallOnStage } from '../../domain/call_on_stage'
import { streamLocation } from '../../live_locations'
import { readStageCallPush } from './stage_call_pushes'

/** In milliseconds: a push that comes so soon after an event is about the same invitation. */
const pushesLag = 30_000

interface Needs {
  readonly isOpen: (streamId: string) => boolean
  /** Asks the service whether the invitation still stands. */
  readonly isInvited: (streamId: string) => Promise<boolean>
}

/** The invitation that lies over whatever page is open. The screen of its stream asks by itself. */
export class StageCall extends Controller<CallOnStage | undefined> {
  /** The invitation may be taken back while the line is gone: then the service is asked. */
  readonly upkeep = new Upkeep(doubtedAt =>
    this.state && this.#toldAt <= doubtedAt ? () => this.#ask(this.state!) : undefined,
  )
  /** When the service last told that the invitation stands, by `performance.now()`. */
  #toldAt = 0
  #stop = () => {}
  #latest: { readonly streamId: string; readonly at: number } | undefined
  readonly #interruptions = new Interruptions()
  /** It stands, but the member is to be left alone for a moment. */
  #waiting: CallOnStage | undefined

  constructor(private readonly needs: Needs) {
    super(undefined)
  }

  readonly hear = (invitation: CallOnStage, toldAt = performance.now()) => {
    const { streamId } = invitation
    const expiresIn = toldAt + invitation.expiresIn - performance.now()
    if (expiresIn <= 0) return
    this.#latest = { streamId, at: Date.now() }
    if (this.needs.isOpen(streamId)) return
    this.#waiting = invitation
    const again = () => this.#waiting === invitation && this.hear(invitation, toldAt)
    if (!this.state && !this.#interruptions.mayCome('invitation', again)) return
    this.#waiting = undefined
    this.#stop()
    this.#toldAt = toldAt
    this.state = invitation
    this.#stop = after(Math.min(expiresIn, longestCallOnStage), this.dismiss)
  }

  /** An event may have told of the same invitation already, and the member have answered it. */
  readonly hearPush = (invitation: CallOnStage) => {
    const { streamId, at } = this.#latest ?? { at: 0 }
    if (streamId !== invitation.streamId || Date.now() - at > pushesLag) this.hear(invitation)
  }

  readonly dismiss = () => {
    this.#stop()
    if (this.state) this.#interruptions.leaveAlone('invitation')
    this.state = undefined
  }

  /** The invitation is taken back or accepted, or its stream is over. */
  readonly isOver = (streamId: string) => {
    if (this.#waiting?.streamId === streamId) this.#waiting = undefined
    if (this.state?.streamId === streamId) this.dismiss()
  }

  locationChanged() {
    if (this.state && this.needs.isOpen(this.state.streamId)) this.dismiss()
  }

  override dispose() {
    this.upkeep.stop()
    this.#interruptions.dispose()
    this.#stop()
  }

  async #ask(invitation: CallOnStage) {
    const askedAt = performance.now()
    const isInvited = await this.needs.isInvited(invitation.streamId)
    if (this.state !== invitation) return
    this.#toldAt = askedAt
    if (!isInvited) this.dismiss()
  }
}

export function readCallOnStage(json: Json): CallOnStage {
  const { streamId, title, hostName, expiresIn } = readStageCallPush(json)
  const [id, face] = [json.text('hostId'), json.optional.text('hostAvatarUrl')]
  const avatar = face === undefined ? undefined : faceOf(id, face)
  const host = present({ id, displayName: hostName, isVerified: false, hasTavoPlus: false, avatar })
  return { streamId, title, expiresIn, host }
}

const isOver = (json: Json) => (call: StageCall) => call.isOver(json.text('streamId'))

const stageCallNewsProvider = newsEvents<(call: StageCall) => void>('stageCallNews', {
  'live:guest:invited': json => {
    const invitation = readInvited(json)
    return call => call.hear(invitation)
  },
  'live:guest:invite-dropped': isOver,
  'live:guest:on-air': isOver,
  'live:ended': isOver,
})

export const stageCallProvider = controllerProvider('stageCall', ref => {
  ref.watch(sessionGenerationProvider)
  const call = new StageCall({
    isOpen: id => ref.read(navigationLocationProvider) === streamLocation(id),
    async isInvited(id) {
      try {
        return (await ref.read(liveRepositoryProvider).details(id)).guestStanding === 'invited'
      } catch (error) {
        if (isFinal(error)) return false
        throw error
      }
    },
  })
  keepTrue(ref, call)
  ref.onDispose(ref.watch(stageCallNewsProvider).listen(change => change(call)))
  ref.listen(navigationLocationProvider, () => call.locationChanged())
  return call
})
