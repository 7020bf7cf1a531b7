/*
 * Ties each profile path to the screen that is shown there. The screens are given as functions
 * that import them, so their code is not loaded along with this table; a plain import at the top
 * would undo that.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import {
  addPhotoLocation,
  editProfileLocation,
  myProfileLocation,
  myQrCodeLocation,
  profileLocation,
  profilePhotoLocation,
  scanQrCodeLocation,
  tavoPlusLocation,
} from './profile_locations'

/**
 * Stands outside `profileRoutes`, so that list alone does not cover `/me`.
 */
export const myProfileTab = screen(myProfileLocation, () => import('./presentation/own/my_profile_screen'))

export const profileRoutes: readonly Route[] = [
  screen(editProfileLocation, () => import('./presentation/own/edit_profile_screen')),
  screen(myQrCodeLocation, () => import('./presentation/own/my_qr_code_screen')),
  screen(scanQrCodeLocation, () => import('./presentation/own/scan_profile_screen')),
  screen(addPhotoLocation, () => import('./presentation/photo/add_photo_screen')),
  screen(profileLocation, () => import('./presentation/profile_screen')),
  screen(profilePhotoLocation, () => import('./presentation/photo/profile_photo_screen'), {
    swipesAway: true,
  }),
  screen(tavoPlusLocation, () => import('./presentation/tavo_plus/tavo_plus_screen'), {
    title: { en: 'Tavo+', ru: 'Tavo+' },
  }),
]
