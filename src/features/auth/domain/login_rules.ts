/*
 * Reads the whole number `codeLength` from the `auth` part of the configuration.
 */
import { configPart, integers } from '@/core/config/config_part'

export const loginRulesProvider = configPart('auth', json => integers(json, 'codeLength'))
