/*
 * Names the paths on the way into the app, all of them under `/login`, for the routes and whoever
 * leads there.
 */
import { defineLocation } from '@/platform/navigation/location'

export const welcomeLocation = defineLocation('/login')
export const emailLocation = defineLocation('/login/email')
export const codeLocation = defineLocation('/login/code')
export const registerLocation = defineLocation('/login/register')
export const inviteCodeLocation = defineLocation('/login/invite')
export const scanInviteLocation = defineLocation('/login/scan')
/**
 * The code is part of the path, as in `/login/invitation/CODE1234`.
 */
export const invitationLocation = defineLocation('/login/invitation/:code')
