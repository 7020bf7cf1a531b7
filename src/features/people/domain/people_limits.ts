import { configPart, integers } from '@/core/config/config_part'
import { provider } from '@/platform/container/container'

export const peopleLimitsProvider = configPart('people', json => integers(json, 'searchMin'))

/** How many letters name somebody. Where the rule cannot be read, the service alone decides. */
export const searchMinProvider = provider(
  'searchMin',
  ref => ref.watch(peopleLimitsProvider.ifReadable)?.searchMin ?? 1,
)
