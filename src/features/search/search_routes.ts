/*
 * Ties the search path to its screen, which is imported on demand.
 */
import { screen } from '@/app/widgets/screen/screen'
import { searchLocation } from './search_locations'

export const searchTab = screen(searchLocation, () => import('./presentation/search_screen'))
