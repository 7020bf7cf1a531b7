import { plannedScreen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { highlightLocation, newStoryLocation, storyLocation } from './stories_locations'

export const storiesRoutes: readonly Route[] = [
  plannedScreen(newStoryLocation, 'New story', 'Новая история', 'fullscreen'),
  plannedScreen(storyLocation, 'Stories', 'Истории', 'fade'),
  plannedScreen(highlightLocation, 'Highlight', 'Актуальное', 'fade'),
]
