import { configPart, integers } from '@/core/config/config_part'

export const moderationLimitsProvider = configPart('moderation', json => ({
  ...integers(json, 'reportDetailsMax', 'decisionNoteMax', 'sanctionReasonMin', 'sanctionReasonMax'),
  /** The longest sanctions: of staff who may not give permanent ones, and of those who may. */
  ...integers(json, 'maxTemporaryDays', 'maxSanctionDays'),
  /** So many strikes within the window call for an admin. */
  ...integers(json, 'strikeWindowDays', 'escalationStrikes'),
}))
