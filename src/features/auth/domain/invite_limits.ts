import { configPart, integers } from '@/core/config/config_part'

export const inviteLimitsProvider = configPart('invites', json => ({
  /** The length of an invitation code without its separators. */
  ...integers(json, 'codeLength'),
  linkBase: json.url('linkBase'),
}))
