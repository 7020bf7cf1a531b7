import { partOfMe } from '@/core/auth/me'
import { readUserSummary } from '../domain/user_summary'

/** The signed-in member, as others see them. */
export const myAccountProvider = partOfMe('myAccount', readUserSummary)
