import { defineLocation } from '@/platform/navigation/location'

export const staffLocation = defineLocation('/staff')
export const caseLocation = defineLocation('/staff/cases/:id')
export const staffMemberLocation = defineLocation('/staff/users/:id')
