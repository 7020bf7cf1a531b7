import { configPart, integers } from '@/core/config/config_part'

export const peopleLimitsProvider = configPart('people', json => integers(json, 'searchMin'))
