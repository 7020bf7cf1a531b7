/*
 * Defines the paths of the profile pages apart from their screens, so a link to a page does not
 * need to import its screen. A part such as `:reference` is filled in for each link.
 */
import { defineLocation } from '@/platform/navigation/location'

export const myProfileLocation = defineLocation('/me')
export const editProfileLocation = defineLocation('/me/edit')
export const myQrCodeLocation = defineLocation('/me/qr')
export const scanQrCodeLocation = defineLocation('/me/qr/scan')
export const addPhotoLocation = defineLocation('/signup/photo')
/** `reference`: the id or the username. */
export const profileLocation = defineLocation('/users/:reference')
export const profilePhotoLocation = defineLocation('/users/:reference/photo')
export const tavoPlusLocation = defineLocation('/tavo-plus')
