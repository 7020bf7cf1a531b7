import { configPart, integers } from '@/core/config/config_part'

export const loginLimitsProvider = configPart('auth', json => integers(json, 'codeLength'))

/** Enough to send it; the service judges. */
export const looksLikeEmail = (text: string) => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text.trim())
