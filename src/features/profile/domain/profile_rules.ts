import { configPart, integers } from '@/core/config/config_part'

export const profileRulesProvider = configPart('profile', json => ({
  ...integers(json, 'displayNameMax', 'bioMax', 'cityMax', 'minAge', 'usernameChangeDays'),
  /** Only for the words of the rule: the pattern decides. */
  ...integers(json, 'usernameMin', 'usernameMax'),
  usernamePattern: new RegExp(json.text('usernamePattern')),
}))
