/*
 * Gives each key its own composer, which sends story parcels.
 */
import { composerFamily } from '@/features/media/presentation/media_composer'
import { storyParcels } from './story_parcels'

export const newStoryProvider = composerFamily('newStory', storyParcels, () => 1)
