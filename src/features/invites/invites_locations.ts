import { defineLocation } from '@/platform/navigation/location'

export const invitesLocation = defineLocation('/invites')
export const inviteCodeLocation = defineLocation('/login/invite')
export const scanInviteLocation = defineLocation('/login/scan')
export const invitationLocation = defineLocation('/login/invitation/:code')
