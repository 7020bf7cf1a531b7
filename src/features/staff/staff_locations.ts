/*
 * Defines the paths of the staff pages, where `:id` is a case below `/staff/cases` and a member
 * below `/staff/users`.
 */
import { defineLocation } from '@/platform/navigation/location'

export const staffLocation = defineLocation('/staff')
export const caseLocation = defineLocation('/staff/cases/:id')
export const decisionLocation = defineLocation('/staff/cases/:id/decision')
export const staffMemberLocation = defineLocation('/staff/users/:id')
export const newSanctionLocation = defineLocation('/staff/users/:id/sanction')
