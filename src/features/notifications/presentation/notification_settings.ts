import { type Json, type JsonObject, present } from '@/core/json'
import { countedSettings } from '@/core/l10n/counted_texts'
import { path } from '@/core/network/api_path'
import { serviceClockProvider } from '@/core/network/service_clock'
import { courierBy } from '@/core/outbox/courier_by'
import { ownOutboxProvider, watchWaiting } from '@/core/outbox/own_outbox'
import type { ParcelKind } from '@/core/outbox/parcel'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerProvider, type Loaded, provider } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { notificationsRepositoryProvider } from '../data/notifications_repository'
import {
  type NotificationSettings,
  type NotificationSwitch,
  notificationSwitches,
  readNotificationSettings,
} from '../domain/notification_settings'
import { notificationSettingsLocation } from '../notifications_locations'

/** The settings as the service has them. */
const savedSettingsProvider = controllerProvider('savedNotificationSettings', ref => {
  const repository = ref.watch(notificationsRepositoryProvider)
  const settings = new LoadedValue(() => repository.settings())
  void settings.showKept(() => repository.keptSettings())
  return accountValue(ref, settings)
})

/** A change of one switch, or of the pause. */
interface SettingsChange {
  readonly name?: NotificationSwitch
  readonly isOn?: boolean
  /** The end of a pause; absent when the member ends the pause. */
  readonly until?: Date
}

const minute = 60_000

/** The change as the service takes it. Minutes are counted now: a pause may have waited in the outbox for a while. */
function bodyOf({ name, isOn, until }: SettingsChange): JsonObject {
  if (name) return { [name]: isOn }
  const left = (until?.getTime() ?? 0) - Date.now()
  return { pauseMinutes: Math.max(0, Math.round(left / minute)) }
}

function readAnswer(json: Json): JsonObject {
  readNotificationSettings(json)
  return json.raw
}

export const notificationSettingsParcels: ParcelKind<SettingsChange, JsonObject> = {
  name: 'notificationSettings',
  counted: countedSettings,
  read: ({ optional }) =>
    present({
      name: notificationSwitches.find(each => each === optional.text('name')),
      isOn: optional.boolean('isOn'),
      until: optional.time('until'),
    }),
  write: ({ until, ...change }) => present({ ...change, until: until?.toISOString() }),
  lineOf: ({ name = 'pause' }) => `notifications ${name}`,
  courier: courierBy((api, { content }) =>
    api.send('PATCH', path`/notifications/settings`, { body: bodyOf(content), read: readAnswer }),
  ),
  end: provider('notificationSettingsArrived', ref => ({
    arrived(_, answer) {
      const settings = ref.read(notificationsRepositoryProvider).hearSettings(answer)
      const saved = ref.read(savedSettingsProvider.controller)
      saved.update(() => settings)
      // The answer about another switch may be older than this one, and come later.
      saved.upkeep.mayHaveChanged()
    },
    refused: () => ({ location: notificationSettingsLocation() }),
  })),
}

/** The settings as the member wants them: what is on its way lies over what is saved. A pause ends by itself. */
export const notificationSettingsProvider = provider<Loaded<NotificationSettings>>(
  'notificationSettings',
  ref => {
    const { value, ...state } = ref.watch(savedSettingsProvider)
    const changes = watchWaiting(ref, notificationSettingsParcels)
    if (!value) return state
    if (!changes) return { ...state, busy: true }
    const { pausedUntil } = value
    const saved = pausedUntil
      ? { ...value, pausedUntil: ref.watch(serviceClockProvider).here(pausedUntil) }
      : value
    const wanted = changes.reduce((settings, { content }) => withChange(settings, content), saved)
    const left = (wanted.pausedUntil?.getTime() ?? 0) - Date.now()
    if (left <= 0) return { ...state, value: withoutPause(wanted) }
    ref.onDispose(after(left, () => ref.invalidateSelf()))
    return { ...state, value: wanted }
  },
)

/** Changes what may notify the member. Each change settles when it is in the outbox. */
export const notificationSettingsActionsProvider = provider('notificationSettingsActions', ref => {
  const outbox = ref.watch(ownOutboxProvider)
  const put = (change: SettingsChange) => outbox.add(notificationSettingsParcels, change)
  const wanted = () => ref.read(notificationSettingsProvider).value
  return {
    retry: () => ref.read(savedSettingsProvider.controller).refresh(),
    readSince: (moment: number) => ref.read(savedSettingsProvider.controller).readSince(moment),
    async setSwitch(name: NotificationSwitch, isOn: boolean) {
      if (wanted()?.switches[name] !== isOn) await put({ name, isOn })
    },
    pause: (minutes: number) => put({ until: new Date(Date.now() + minutes * minute) }),
    async resume() {
      if (wanted()?.pausedUntil) await put({})
    },
  }
})

function withChange(settings: NotificationSettings, { name, isOn, until }: SettingsChange) {
  if (name) return { ...settings, switches: { ...settings.switches, [name]: isOn } }
  return until ? { ...settings, pausedUntil: until } : withoutPause(settings)
}

const withoutPause = ({ pausedUntil: _, ...settings }: NotificationSettings): NotificationSettings => settings
