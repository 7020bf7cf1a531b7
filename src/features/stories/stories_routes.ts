/*
 * Ties each stories location to its screen, a title in two languages and a kind of presentation. A
 * screen's module is imported only when its loader is called. The composer's path would also fit
 * the pattern of an author's stories.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { highlightLocation, newStoryLocation, storyLocation } from './stories_locations'

export const storiesRoutes: readonly Route[] = [
  screen(newStoryLocation, () => import('./presentation/new/story_composer_screen'), {
    title: { en: 'New story', ru: 'Новая история' },
    kind: 'fullscreen',
  }),
  screen(storyLocation, () => import('./presentation/viewer/story_viewer_screen'), {
    title: { en: 'Stories', ru: 'Истории' },
    kind: 'fade',
  }),
  screen(highlightLocation, () => import('./presentation/viewer/highlight_screen'), {
    title: { en: 'Highlight', ru: 'Подборка' },
    kind: 'fade',
  }),
]
