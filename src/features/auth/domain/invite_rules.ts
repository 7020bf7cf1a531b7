import { configPart, integers } from '@/core/config/config_part'

export const inviteRulesProvider = configPart('invites', json => ({
  /** Of an invitation code without its separators. */
  ...integers(json, 'codeLength'),
  linkBase: json.url('linkBase'),
}))
