import { rememberSentPicture } from '@/core/pictures/picture_address'
import type { PreparedMedia } from '../domain/prepared_media'
import type { VisualMedia } from '../domain/visual_media'

/** Who has sent something goes on looking at the files of this phone. `made`: what the service knows it as. */
export function showOwnCopy(made: VisualMedia, { file, thumbnail }: PreparedMedia) {
  if (made.kind === 'image') rememberSentPicture(made.url, file.content)
  if (made.thumbnailUrl && thumbnail) rememberSentPicture(made.thumbnailUrl, thumbnail.content)
}
