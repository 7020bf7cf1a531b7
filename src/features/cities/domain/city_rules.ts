/*
 * Reads the numbers searchMin and searchMax of the 'cities' configuration part.
 */
import { configPart, integers } from '@/core/config/config_part'

export const cityRulesProvider = configPart('cities', json => integers(json, 'searchMin', 'searchMax'))
