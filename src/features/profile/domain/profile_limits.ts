/*
 * Reads the profile limits from the config. The username pattern is compiled without flags, so
 * testing one name leaves no position behind for the next.
 */
import { configPart, integers } from '@/core/config/config_part'
import type { Json } from '@/core/json'

export type ProfileLimits = ReturnType<typeof readProfileLimits>

const readProfileLimits = (json: Json) => ({
  ...integers(json, 'displayNameMax', 'bioMax', 'cityMax', 'minAge', 'usernameChangeDays'),
  ...integers(json, 'usernameMin', 'usernameMax'),
  usernamePattern: new RegExp(json.text('usernamePattern')),
})

export const profileLimitsProvider = configPart('profile', readProfileLimits)
