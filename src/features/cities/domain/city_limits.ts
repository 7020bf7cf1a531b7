/*
 * Takes searchMin and searchMax from the 'cities' part of the configuration.
 */
import { configPart, integers } from '@/core/config/config_part'

export const cityLimitsProvider = configPart('cities', json => integers(json, 'searchMin', 'searchMax'))
