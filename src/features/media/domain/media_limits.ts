/*
 * Reads two whole numbers from the `media` part of the configuration.
 */
import { configPart, integers } from '@/core/config/config_part'

export const mediaLimitsProvider = configPart('media', json =>
  integers(json, 'voiceMaxMs', 'waveformSamples'),
)
