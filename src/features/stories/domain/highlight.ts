import type { Json } from '@/core/json'
import { readVisualMedia, type VisualMedia } from '@/features/media/domain/visual_media'

/** Stories that their author keeps on the profile when their day is over. */
export interface Highlight {
  readonly id: string
  readonly title: string
  readonly cover: VisualMedia
}

export const readHighlight = (json: Json): Highlight => ({
  id: json.text('id'),
  title: json.text('title'),
  cover: json.object('cover', readVisualMedia),
})
