/*
 * Holds the one invitation to go on air that is shown over the open page, and drops it when it
 * runs out, is answered or its stream is opened. News from the line and pushes both end in `hear`,
 * which replaces what was shown and restarts the timer. Line events become functions that the
 * provider applies to the controller.
 */
import { sessionGenerationProvider } from '@/core/auth/session'
import type { Json } from '@/core/json'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import { newsEvents } from '@/core/push/news_line'
import { Controller, controllerProvider } from '@/platform/container/container'
import { after } from '@/platform/timers'
import { readInvited } from '../../data/live_events'
import { type LiveInvitation, longestInvitation } from '../../domain/live_invitation'
import { readLiveInvitePush } from '../../domain/live_push'
import { streamLocation } from '../../live_locations'

/** In milliseconds: the push about what the line has told already comes soon, if at all. */
const pushesLag = 30_000

/** The invitation that lies over whatever page is open. The screen of its stream asks by itself. */
export class StageCall extends Controller<LiveInvitation | undefined> {
  /**
   * Cancels the running timer; it does nothing until the first invitation is shown.
   */
  #stop = () => {}
  /**
   * The last invitation heard, kept after it is dismissed so that a late push about it can be
   * recognised.
   */
  #latest: { readonly streamId: string; readonly at: number } | undefined

  constructor(private readonly isOpen: (streamId: string) => boolean) {
    super(undefined)
  }

  readonly hear = (invitation: LiveInvitation) => {
    const { streamId, expiresIn } = invitation
    // One that has already run out is ignored before it can touch `#latest` or the one on show.
    if (expiresIn <= 0) return
    this.#latest = { streamId, at: Date.now() }
    if (this.isOpen(streamId)) return
    // Without this the timer of the earlier invitation would dismiss the new one.
    this.#stop()
    this.state = invitation
    this.#stop = after(Math.min(expiresIn, longestInvitation), this.dismiss)
  }

  /** The same may have been told, and answered, already. */
  readonly hearPush = (invitation: LiveInvitation) => {
    // Told at 0 s, a push for the same stream at 12 s is dropped and one at 31 s is heard. Another
    // stream's push is heard at once, as is the first one ever, when `streamId` is undefined.
    const { streamId, at } = this.#latest ?? { at: 0 }
    if (streamId !== invitation.streamId || Date.now() - at > pushesLag) this.hear(invitation)
  }

  readonly dismiss = () => {
    this.#stop()
    this.state = undefined
  }

  /** It is taken back or accepted, or its stream is over. */
  readonly isOver = (streamId: string) => {
    if (this.state?.streamId === streamId) this.dismiss()
  }

  /**
   * Opening the invited stream's page takes the invitation away, as that page asks by itself.
   */
  locationChanged() {
    if (this.state && this.isOpen(this.state.streamId)) this.dismiss()
  }

  override dispose() {
    this.#stop()
  }
}

export function readInvitationPush(json: Json): LiveInvitation {
  const { streamId, title, hostName, expiresIn } = readLiveInvitePush(json)
  const avatarUrl = json.optional.text('hostAvatarUrl')
  const host = { id: json.text('hostId'), displayName: hostName, isVerified: false, hasTavoPlus: false }
  return { streamId, title, expiresIn, host: { ...host, ...(avatarUrl !== undefined && { avatarUrl }) } }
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
  // The location is read at the moment of asking, so moving between pages doesn't rebuild the
  // controller.
  const call = new StageCall(id => ref.read(navigationLocationProvider) === streamLocation(id))
  ref.onDispose(ref.watch(stageCallNewsProvider).listen(change => change(call)))
  ref.listen(navigationLocationProvider, () => call.locationChanged())
  return call
})
