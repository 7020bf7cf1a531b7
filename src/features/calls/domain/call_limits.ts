/*
 * Reads two whole numbers from the 'calls' part of the configuration.
 */
import { configPart, integers } from '@/core/config/config_part'

export const callLimitsProvider = configPart('calls', json =>
  integers(json, 'ringTimeoutMs', 'heartbeatIntervalMs'),
)
