import { configPart, integers } from '@/core/config/config_part'

export const chatLimitsProvider = configPart('chat', json => ({
  ...integers(json, 'messageMax'),
  /** From here on a badge shows "99+" instead of the count. */
  ...integers(json, 'unreadCap'),
  /** The shortest time between two typing signals, and how long a received one shows. */
  ...integers(json, 'typingEveryMs', 'typingShownMs'),
}))
