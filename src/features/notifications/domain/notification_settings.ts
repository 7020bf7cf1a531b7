import { type Json, present } from '@/core/json'

/** What may notify the member, in the order of the settings. */
export const notificationSwitches = [
  'likes',
  'comments',
  'tags',
  'people',
  'messages',
  'calls',
  'live',
] as const

export type NotificationSwitch = (typeof notificationSwitches)[number]

export interface NotificationSettings {
  readonly switches: Readonly<Record<NotificationSwitch, boolean>>
  /** Until then nothing notifies. */
  readonly pausedUntil?: Date
}

export function readNotificationSettings(json: Json): NotificationSettings {
  const switches = notificationSwitches.map(each => [each, json.boolean(each)])
  return present({
    switches: Object.fromEntries(switches) as Record<NotificationSwitch, boolean>,
    pausedUntil: json.optional.time('pausedUntil'),
  })
}

const usualPauses = [15, 60, 120, 240, 480]

/** The pauses to choose from, in minutes. The longest that the service allows is always among them. */
export const pauseOptions = (longest: number) => [...usualPauses.filter(each => each < longest), longest]
