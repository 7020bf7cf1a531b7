/*
 * Reads the notification limits from the config, insisting on the inbox-v1 protocol and on a
 * longest pause above zero minutes.
 */
import { configPart, integers, requireText } from '@/core/config/config_part'
import { FormatError } from '@/core/json'

export const notificationLimitsProvider = configPart('notifications', json => {
  requireText(json, 'messageActivityProtocol', 'inbox-v1')
  const limits = integers(json, 'unreadCap', 'maxPauseMinutes')
  if (limits.maxPauseMinutes <= 0) throw new FormatError('The longest pause must be some time')
  return limits
})
