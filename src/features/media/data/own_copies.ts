import { rememberSentPicture } from '@/core/pictures/picture_address'
import type { PreparedMedia } from '../domain/prepared_media'
import type { VisualMedia } from '../domain/visual_media'

/** Shows the sender their own file instead of a download. `made`: the medium as the service gives it. */
export function showOwnCopy(made: VisualMedia, { file, thumbnail }: PreparedMedia) {
  if (made.kind === 'image') rememberSentPicture(made.url, file.content)
  if (made.thumbnailUrl && thumbnail) rememberSentPicture(made.thumbnailUrl, thumbnail.content)
}
