/*
 * Composes new posts into parcels, with the media limit read once and not watched.
 */
import { composerFamily } from '@/features/media/presentation/media_composer'
import { postLimitsProvider } from '../domain/post_limits'
import { postParcels } from './post_parcels'

export const newPostProvider = composerFamily(
  'newPost',
  postParcels,
  ref => ref.read(postLimitsProvider).maxMedia,
)
