import { plannedScreen } from '@/app/widgets/screen/screen'
import { searchLocation } from './search_locations'

export const searchTab = plannedScreen(searchLocation, 'Search', 'Поиск')
