/*
 * Ties the home location to its screen, imported on demand.
 */
import { screen } from '@/app/widgets/screen/screen'
import { homeLocation } from './home_locations'

export const homeTab = screen(homeLocation, () => import('./presentation/home_screen'), { isNext: true })
