import { plannedScreen, screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import {
  addPhotoLocation,
  editProfileLocation,
  myProfileLocation,
  myQrCodeLocation,
  profileLocation,
  profilePhotoLocation,
  scanQrCodeLocation,
} from './profile_locations'

export const myProfileTab = screen(myProfileLocation, () => import('./presentation/my_profile_screen'))

export const profileRoutes: readonly Route[] = [
  plannedScreen(editProfileLocation, 'Edit profile', 'Редактирование профиля'),
  plannedScreen(myQrCodeLocation, 'My QR code', 'Мой QR-код'),
  plannedScreen(scanQrCodeLocation, 'Scan a QR code', 'Сканировать QR-код'),
  screen(addPhotoLocation, () => import('./presentation/add_photo_screen')),
  screen(profileLocation, () => import('./presentation/profile_screen')),
  screen(profilePhotoLocation, () => import('./presentation/profile_photo_screen')),
]
