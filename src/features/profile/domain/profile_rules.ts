/*
 * Turns the 'profile' part of the config into whole numbers and a compiled pattern; an invalid
 * regular expression throws while it is read.
 */
import { configPart, integers } from '@/core/config/config_part'
import type { Json } from '@/core/json'

export type ProfileRules = ReturnType<typeof readProfileRules>

const readProfileRules = (json: Json) => ({
  ...integers(json, 'displayNameMax', 'bioMax', 'cityMax', 'minAge', 'usernameChangeDays'),
  ...integers(json, 'usernameMin', 'usernameMax'),
  usernamePattern: new RegExp(json.text('usernamePattern')),
})

export const profileRulesProvider = configPart('profile', readProfileRules)
