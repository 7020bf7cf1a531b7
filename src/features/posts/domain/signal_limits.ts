import { configPart, integers } from '@/core/config/config_part'

/** How the app tells the service which posts were looked at, and for how long. */
export const signalLimitsProvider = configPart('feed', json =>
  integers(json, 'signalsBatchMax', 'signalsFlushEveryMs', 'dwellMinMs', 'dwellMaxMs'),
)
