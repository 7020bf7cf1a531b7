import { reporter } from '@/core/errors/reporter'
import { Json, type JsonObject } from '@/core/json'
import type { AppLocalizations } from '@/core/l10n/localizations'
import type { Opening } from '@/core/navigation/pending_opening'
import type { PostPlainly } from '@/core/network/plain_requests'
import type { ServiceClock } from '@/core/network/service_clock'
import { type Announcements, readAlert } from '@/core/push/announcements'
import type { PushKind, PushStore } from '@/core/push/push_kind'
import type { PushRecipient } from '@/core/push/push_recipient'
import { payloadOf, SystemNotifications } from '@/core/push/system_notifications'
import { pushKindOf } from '@/features/notifications/presentation/push_kinds'
import { Turns } from '@/platform/time/turns'
import type { Shade, ShadeNote, ShownNote } from '@/platform/worker/shade'

type KindOf = (name: unknown) => PushKind | undefined

interface Needs {
  readonly recipient: Pick<PushRecipient, 'userId'>
  readonly announcements: Announcements
  readonly clock: Pick<ServiceClock, 'now' | 'recall'>
  readonly shade: Shade
  /** The app's texts, in the language that the member has chosen by now. */
  readonly localizations: () => Promise<AppLocalizations>
  /** Whether a window is in front, and has dealt with the push. */
  readonly offerToWindow: (push: JsonObject) => Promise<boolean>
  /** Where the app finds what it is to open, also when it has to start first. */
  readonly openings: { write(opening: Opening): Promise<void> }
  readonly post: PostPlainly
  readonly storeOf: (userId: string) => PushStore
  readonly kindOf?: KindOf
}

/** What becomes of a push that reaches the phone, whether the app is open or not. */
export class PushBackground {
  readonly #needs: Needs
  readonly #kindOf: KindOf
  readonly #turns = new Turns()

  constructor({ kindOf = pushKindOf, ...needs }: Needs) {
    this.#needs = needs
    this.#kindOf = kindOf
  }

  /** `mustShow`: this phone ends the subscription of an app that receives pushes and shows nothing. */
  async receive(push: JsonObject, { mustShow = false } = {}): Promise<void> {
    const offer = this.#needs.offerToWindow(push).catch(error => {
      reporter.reportError(error, 'a push not offered to the app')
      return false
    })
    // In the order of their arrival: what takes a notification away must find it.
    await this.#turns.take('push', async () => {
      const isShown = !(await offer) && (await this.#show(push))
      if (mustShow && !isShown) await this.#showForAMoment(push)
    })
  }

  /** Somebody has tapped a notification, or one of its buttons. Tells whether the app has to come. */
  async tapped(note: ShownNote, button = ''): Promise<boolean> {
    const { openings } = this.#needs
    try {
      const payload = payloadOf(note)
      const json = Json.of(payload, 'payload')
      const kind = this.#kindOf(payload.kind)
      const press = kind?.buttons?.[button]
      const { post, storeOf } = this.#needs
      const location = await (press
        ? press(json, { post, store: storeOf(json.text('recipientId')) })
        : kind?.locationFor?.(json))
      if (press && location === undefined) return false
      // Stored before anything else: the browser may stop us at any moment.
      if (location !== undefined && payload.recipientId !== undefined)
        await openings.write({ location, userId: payload.recipientId, isOver: true })
    } catch (error) {
      reporter.reportError(error, 'a notification tap not handled')
    }
    return true
  }

  /** Shows the push. Returns whether the member sees anything of it. */
  async #show(push: JsonObject): Promise<boolean> {
    const { announcements, clock, shade, storeOf } = this.#needs
    const kind = this.#kindOf(push.kind)
    if (!kind) {
      reporter.recordMessage(`a push of a kind this app does not know: ${push.kind}`)
      return false
    }
    try {
      if (!(await this.#isForUs(push))) {
        reporter.recordMessage('a push for an account not signed in here: not shown')
        return false
      }
      let isShown = false
      const notifications = new SystemNotifications({
        repeats: shade.repeats,
        async show(note) {
          await shade.show(note)
          isShown = true
        },
        shown: () => shade.shown(),
      })
      await notifications.tidy()
      await clock.recall()
      const json = Json.of(push, 'push')
      const store = storeOf(json.text('recipientId'))
      // A push that only removes notifications has no alert.
      const alert = push.alertId === undefined ? undefined : readAlert(json)
      const l10n = await this.#needs.localizations()
      // As late as can be: a worker that is stopped after this says nothing any more.
      if (alert && !(await announcements.claim(alert))) return false
      try {
        await kind.showInBackground(json, { notifications, l10n, store, clock })
      } catch (error) {
        if (alert) await announcements.release(alert)
        throw error
      }
      // The member may have signed out while the notification was on its way to the phone.
      if (!(await this.#isForUs(push))) for (const note of await shade.shown()) note.close()
      return isShown
    } catch (error) {
      reporter.reportError(error, `push ${push.kind} not shown`)
      return false
    }
  }

  async #isForUs({ recipientId }: JsonObject) {
    return recipientId !== undefined && (await this.#needs.recipient.userId()) === recipientId
  }

  /** A notification without a sound, gone at once. It has the push's own words if that is for whoever is signed in. */
  async #showForAMoment(push: JsonObject) {
    const { clock, shade } = this.#needs
    const tag = 'tavo:moment'
    let isShown = false
    const show = async ({ title, body }: Pick<ShadeNote, 'title' | 'body'>) => {
      isShown = true
      await shade.show({ tag, title, body, data: {}, isSilent: true })
    }
    const notifications = new SystemNotifications({ repeats: false, show, shown: async () => [] })
    const l10n = await this.#needs.localizations()
    if (await this.#isForUs(push).catch(() => false))
      await this.#kindOf(push.kind)
        ?.showInBackground(Json.of(push), { notifications, l10n, store: nothingKept, clock })
        .catch(() => {})
    if (!isShown) await show({ title: 'Tavo', body: '' })
    for (const note of await shade.shown()) if (note.tag === tag) note.close()
  }
}

/** For a notification that only has to appear: what the push is about has been dealt with, and nothing is stored. */
const nothingKept: PushStore = { read: async () => undefined, async write() {} }
