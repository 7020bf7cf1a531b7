import type { Member } from '../areas/people/members'

/** The ids of what was there from the start are the same in every run, and older than all that comes. */
export const idEpoch = Date.parse('2025-01-01')

/** What somebody from the start speaks. */
export function languageOf(member: Member) {
  return /[а-яё]/i.test(member.displayName) ? 'ru' : 'en'
}
