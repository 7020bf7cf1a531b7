/*
 * One example: the component draws nothing, so a sentence marks its place.
 */
import type { Gallery } from '@/gallery/gallery'
import { KeepScreenOn } from './keep_screen_on'

export default {
  'the screen stays on': (
    <p style={{ padding: 16 }}>
      As long as this is drawn
      <KeepScreenOn />
    </p>
  ),
} satisfies Gallery
