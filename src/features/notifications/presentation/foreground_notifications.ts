import { sessionGenerationProvider, sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { Interruptions } from '@/core/interruptions'
import { FormatError, Json, type JsonObject } from '@/core/json'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { navigationLocationProvider } from '@/core/navigation/navigation_location'
import { type ServiceClock, serviceClockProvider } from '@/core/network/service_clock'
import { type Alert, type Announcements, announcementsProvider, readAlert } from '@/core/push/announcements'
import type { Notice } from '@/core/push/push_kind'
import { callLocation } from '@/features/calls/calls_locations'
import { type ChatAlertState, chatAlertStateProvider } from '@/features/chat/data/chat_alert_state'
import { type ChatEvent, messageChangesProvider } from '@/features/chat/data/chat_events'
import { chatReadEventsProvider } from '@/features/chat/data/chat_read_events'
import { compareVersions, isReadUpTo, readVersion } from '@/features/chat/domain/chat_message'
import { type ChatRead, type MessagePush, readMessagePush } from '@/features/chat/domain/message_push'
import { messageNotice, messagePushes } from '@/features/chat/presentation/pushes/message_pushes'
import { liveEventsProvider } from '@/features/live/data/live_events'
import { isAboutMe } from '@/features/live/domain/live_event'
import { Controller, controllerProvider } from '@/platform/container/container'
import { playChime } from '@/platform/sound/chime'
import { after } from '@/platform/time/timers'
import { tellWorker } from '@/platform/worker/worker_messages'
import { foregroundAlertsProvider } from '../data/foreground_alerts'
import { pushKindOf } from './push_kinds'

/** What the banner tells. A message may still be corrected, or read elsewhere. */
export type ForegroundNotice = Alert & Notice & { readonly message?: AnnouncedMessage }

interface AnnouncedMessage {
  readonly push: MessagePush
  readonly updatedAt: string
}

const ofMessage = (message: AnnouncedMessage) => ({ ...messageNotice(message.push), message })

export function readForegroundNotice(push: Json): ForegroundNotice {
  const kind = pushKindOf(push.text('kind'))
  if (kind?.inFront !== 'banner') throw new FormatError('Unsupported foreground alert')
  const notice =
    kind.kind === messagePushes.kind
      ? ofMessage({ push: readMessagePush(push), updatedAt: readVersion(push, 'messageUpdatedAt') })
      : kind.readNotice(push)
  return { ...readAlert(push), ...notice }
}

/** In milliseconds: how long a banner stays. */
const longest = 5_000
/**
 * In milliseconds. Banners that take each other's place, as when people write without pause, lie over the top of a page
 * no longer than this. Then all of them leave the member alone as if they had been closed.
 */
const longestRun = 10_000
/** In milliseconds. Whoever leaves the app sooner has not seen a banner that has just come. */
const glance = 1_000

interface Needs {
  readonly userId: string | undefined
  readonly announcements: Announcements
  readonly chats: ChatAlertState
  readonly clock: Pick<ServiceClock, 'now'>
  readonly isInFront: () => boolean
  /** The path of the page that the member looks at. */
  readonly path: () => string | undefined
  /** The stream in which something was decided about them last: a notice doesn't say where. */
  readonly decidedIn: () => string | undefined
  readonly playSound: () => void
  /** Gives a push to the service worker, which shows notifications while the app is not in front. */
  readonly passOn: (push: JsonObject) => void
}

/** The one banner that lies over the open app. Its news come by the socket and as pushes, in any order. */
export class ForegroundNotifications extends Controller<ForegroundNotice | undefined> {
  readonly #needs: Needs
  #offers = 0
  #shownOffer = 0
  #cancel = () => {}
  /** The banners that have taken each other's place, and when the first of them came. */
  #run = { since: 0, locations: new Set<string>() }
  readonly #interruptions = new Interruptions()
  /** What the member may not have seen: if they leave the app before `until`, the phone notifies them of it. */
  #unseen:
    | { readonly notice: ForegroundNotice; readonly push: JsonObject; readonly until: number }
    | undefined

  constructor(needs: Needs) {
    super(undefined)
    this.#needs = needs
  }

  /** Takes a push for the banner. Returns false to leave it to the phone's own notifications. */
  readonly offer = async (push: JsonObject): Promise<boolean> => {
    const { userId, isInFront } = this.#needs
    if (userId === undefined || push.recipientId !== userId || !isInFront()) return false
    try {
      await this.#announce(readForegroundNotice(Json.of(push, 'alert')), push)
      return true
    } catch (error) {
      reporter.reportError(error, 'foreground alert not handled')
      return false
    }
  }

  readonly dismiss = () => {
    this.#cancel()
    this.state = undefined
  }

  /** The member wants to see what lies below. */
  readonly close = () => {
    if (this.state) this.#interruptions.leaveAlone(this.state.location)
    this.dismiss()
  }

  /** The member has read messages, here or on another phone. */
  readonly hearRead = (read: ChatRead) => {
    this.#note(this.#needs.chats.markRead(read))
    this.#letGo(read.conversationId, messageId => isReadUpTo(messageId, read.messageId))
  }

  readonly hearChange = (event: ChatEvent) => {
    const { conversationId } = event
    if (event.kind === 'deleted') return this.#hearDeletion(conversationId, event.messageId)
    if (event.kind !== 'message') return
    const { id, deletedAt, editedAt, updatedAt, text } = event.message
    if (deletedAt) return this.#hearDeletion(conversationId, id)
    if (!editedAt || updatedAt === undefined) return
    const change = { at: updatedAt, ...(text !== undefined && { text }) }
    this.#note(this.#needs.chats.recordChange(conversationId, id, change))
    const shown = this.state
    if (!shown?.message || !isAbout(shown, conversationId, each => each === id)) return
    if (compareVersions(updatedAt, shown.message.updatedAt) <= 0) return
    const { text: _, ...rest } = shown.message.push
    const push = { ...rest, ...(text !== undefined && { text }) }
    this.state = { ...shown, ...ofMessage({ push, updatedAt }) }
  }

  /** The member has moved on, or has left the app. */
  readonly lookAround = () => {
    const isInFront = this.#needs.isInFront()
    if (this.state && (!isInFront || this.#isBeforeEyes(this.state))) this.dismiss()
    const unseen = this.#unseen
    if (isInFront || !unseen) return
    this.#unseen = undefined
    if (performance.now() < unseen.until) this.#note(this.#leaveToPhone(unseen.notice, unseen.push))
  }

  override dispose() {
    this.#cancel()
  }

  readonly #rest = () => {
    for (const location of this.#run.locations) this.#interruptions.leaveAlone(location)
    this.dismiss()
  }

  async #announce(read: ForegroundNotice, push: JsonObject) {
    const { announcements, isInFront, userId, playSound } = this.#needs
    const offer = ++this.#offers
    if (this.#timeLeft(read) <= 0) return
    const isNews = await announcements.claim(read)
    const notice = read.message ? await this.#current(read, read.message) : read
    // There must be no wait between here and the banner: what was checked could change.
    if (!notice || !this.isCurrent) return
    const { message } = notice
    if (!isNews) {
      // A second copy of the same alert may have newer words of the message.
      const shown = this.state?.alertId === notice.alertId ? this.state.message : undefined
      if (message && shown && compareVersions(message.updatedAt, shown.updatedAt) > 0) this.state = notice
      return
    }
    if (!isInFront()) return this.#leaveToPhone(notice, push)
    if (message?.push.senderId === userId || offer < this.#shownOffer) return
    const isBeforeEyes = this.#isBeforeEyes(notice)
    const unseenFor = isBeforeEyes && message ? longest : glance
    this.#unseen = { notice, push, until: performance.now() + unseenFor }
    const now = performance.now()
    const { location } = notice
    if (isBeforeEyes || !this.#interruptions.mayCome(location)) return
    this.#cancel()
    this.#shownOffer = offer
    if (!this.state) this.#run = { since: now, locations: new Set() }
    this.#run.locations.add(location)
    this.state = notice
    const stays = Math.min(longest, this.#timeLeft(notice))
    const runs = this.#run.since + longestRun - now
    this.#cancel = runs < stays ? after(runs, this.#rest) : after(stays, this.dismiss)
    if (message) playSound()
  }

  #timeLeft({ expiresAt }: ForegroundNotice) {
    return expiresAt.getTime() - this.#needs.clock.now()
  }

  async #leaveToPhone(notice: ForegroundNotice, push: JsonObject) {
    await this.#needs.announcements.release(notice)
    this.#needs.passOn(push)
  }

  async #current(notice: ForegroundNotice, { push, updatedAt }: AnnouncedMessage) {
    const admitted = await this.#needs.chats.admit(push, updatedAt)
    return admitted && { ...notice, ...ofMessage(admitted) }
  }

  /** The member looks at the thing itself, or must not be disturbed. */
  #isBeforeEyes(notice: ForegroundNotice): boolean {
    const path = this.#needs.path()
    if (path === undefined) return false
    const [target] = notice.location.split('?')
    return (
      path === callLocation() ||
      path === target ||
      path.startsWith(`${target}/`) ||
      notice.isToldAt?.({ path, decidedIn: this.#needs.decidedIn() }) === true
    )
  }

  #hearDeletion(conversationId: string, messageId: string) {
    this.#note(this.#needs.chats.recordChange(conversationId, messageId, null))
    this.#letGo(conversationId, id => id === messageId)
  }

  /** Ends the banner, and what the phone would tell, if they are about such a message. */
  #letGo(conversationId: string, isMeant: (messageId: string) => boolean) {
    if (isAbout(this.state, conversationId, isMeant)) this.dismiss()
    if (isAbout(this.#unseen?.notice, conversationId, isMeant)) this.#unseen = undefined
  }

  #note(work: Promise<void>) {
    work.catch(error => reporter.reportError(error, 'foreground alert not noted'))
  }
}

function isAbout(
  notice: ForegroundNotice | undefined,
  conversationId: string,
  isMeant: (messageId: string) => boolean,
) {
  const push = notice?.message?.push
  return push?.conversationId === conversationId && isMeant(push.messageId)
}

export const foregroundNotificationsProvider = controllerProvider('foregroundNotifications', ref => {
  ref.watch(sessionGenerationProvider)
  const userId = ref.watch(sessionUserIdProvider)
  let decidedIn: string | undefined
  const notifications = new ForegroundNotifications({
    userId,
    announcements: ref.read(announcementsProvider),
    chats: ref.watch(chatAlertStateProvider),
    clock: ref.read(serviceClockProvider),
    isInFront: () => ref.read(appForegroundProvider),
    path: () => ref.read(navigationLocationProvider),
    decidedIn: () => decidedIn,
    playSound: () => void playChime().catch(error => reporter.reportError(error, 'foreground message sound')),
    passOn: push => void tellWorker('push', push),
  })
  if (userId === undefined) return notifications
  ref.onDispose(ref.watch(foregroundAlertsProvider).listen(push => void notifications.offer(push)))
  ref.onDispose(
    ref.watch(liveEventsProvider).listen(event => {
      if (!isAboutMe(event)) return
      decidedIn = event.streamId
      // The notice may have come before.
      notifications.lookAround()
    }),
  )
  ref.onDispose(ref.watch(messageChangesProvider).listen(notifications.hearChange))
  ref.onDispose(
    ref.watch(chatReadEventsProvider).listen(read => {
      if (read.userId === userId) notifications.hearRead(read)
    }),
  )
  ref.listen(appForegroundProvider, notifications.lookAround)
  ref.listen(navigationLocationProvider, notifications.lookAround)
  return notifications
})
