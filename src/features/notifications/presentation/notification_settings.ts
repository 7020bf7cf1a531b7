import { accountValue } from '@/core/account_value'
import type { JsonObject } from '@/core/json'
import { LoadedValue } from '@/core/loaded_value'
import { Controller, controllerProvider, type Loaded, provider } from '@/platform/container/container'
import { after } from '@/platform/timers'
import { Turns } from '@/platform/turns'
import {
  type NotificationsRepository,
  notificationsRepositoryProvider,
} from '../data/notifications_repository'
import type { NotificationSettings, NotificationSwitch } from '../domain/notification_settings'

/** As the service has them. */
class SavedSettings extends LoadedValue<NotificationSettings> {
  constructor(private readonly repository: NotificationsRepository) {
    super(() => repository.settings())
  }

  async loadKept() {
    try {
      const kept = await this.repository.keptSettings()
      if (kept) this.showKept(kept)
    } catch (error) {
      this.reportFailure(error)
    }
  }
}

const savedSettingsProvider = controllerProvider('savedNotificationSettings', ref => {
  const settings = new SavedSettings(ref.watch(notificationsRepositoryProvider))
  void settings.loadKept()
  return accountValue(ref, settings)
})

type Change = (settings: NotificationSettings) => NotificationSettings

/**
 * Changes what may notify the member. The state is what is still on its way to the service: it lies over what is saved
 * there, and goes when it was refused.
 */
export class NotificationSettingsController extends Controller<readonly Change[]> {
  readonly #turns = new Turns()

  constructor(
    private readonly repository: Pick<NotificationsRepository, 'changeSettings'>,
    private readonly saved: Pick<SavedSettings, 'state' | 'update' | 'refresh' | 'refreshQuietly'>,
  ) {
    super([])
  }

  readonly retry = () => this.saved.refresh()

  async setSwitch(name: NotificationSwitch, isOn: boolean) {
    if (this.#shown?.switches[name] === isOn) return
    await this.#save({ [name]: isOn }, settings => ({
      ...settings,
      switches: { ...settings.switches, [name]: isOn },
    }))
  }

  async pause(minutes: number) {
    const pausedUntil = new Date(Date.now() + minutes * 60_000)
    await this.#save({ pauseMinutes: minutes }, settings => ({ ...settings, pausedUntil }))
  }

  async resume() {
    if (this.#shown?.pausedUntil) await this.#save({ pauseMinutes: 0 }, withoutPause)
  }

  get #shown() {
    return this.saved.state.value && withChanges(this.saved.state.value, this.state)
  }

  /** One after the other, in the order of the taps: else an answer could know nothing of a later change. */
  async #save(body: JsonObject, change: Change) {
    this.state = [...this.state, change]
    try {
      const answer = await this.#turns.take('settings', () => this.repository.changeSettings(body))
      this.saved.update(() => answer)
    } catch (error) {
      // When only the answer was lost, the change is in force.
      void this.saved.refreshQuietly()
      throw error
    } finally {
      this.state = this.state.filter(each => each !== change)
    }
  }
}

export const notificationSettingsControllerProvider = controllerProvider(
  'notificationSettingsController',
  ref =>
    new NotificationSettingsController(
      ref.watch(notificationsRepositoryProvider),
      ref.watch(savedSettingsProvider.controller),
    ),
)

/** As the member wants them. A pause ends by itself. */
export const notificationSettingsProvider = provider<Loaded<NotificationSettings>>(
  'notificationSettings',
  ref => {
    const { value, ...state } = ref.watch(savedSettingsProvider)
    if (!value) return state
    const wanted = withChanges(value, ref.watch(notificationSettingsControllerProvider))
    const left = (wanted.pausedUntil?.getTime() ?? 0) - Date.now()
    if (left <= 0) return { ...state, value: withoutPause(wanted) }
    ref.onDispose(after(left, () => ref.invalidateSelf()))
    return { ...state, value: wanted }
  },
)

const withChanges = (settings: NotificationSettings, changes: readonly Change[]) =>
  changes.reduce((changed, change) => change(changed), settings)

const withoutPause = ({ pausedUntil: _, ...settings }: NotificationSettings): NotificationSettings => settings
