/*
 * Samples for the gallery: the sound record turning and at rest, and a highlighted comment on a
 * dark ground in a low phone frame.
 */
import { CommentPreview } from '@/features/people/presentation/comment_preview'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import { ReelRecord } from './reel_record'

const nothing = () => {}
/**
 * `as const` keeps the highlight a literal type instead of widening it to string.
 */
const comments = [
  { id: '1', author: { ...people.mira, commentHighlight: 'gold' as const }, text: 'Take me there' },
]

export default {
  'sound that plays': <ReelRecord isSpinning label="Reel sound" onClick={nothing} />,
  'sound at rest': <ReelRecord isSpinning={false} label="Reel sound" onClick={nothing} />,
  'comment over a video': (
    <Phone height={120}>
      <CommentPreview comments={comments} isActive color="rgb(0 0 0 / 0.87)" />
    </Phone>
  ),
} satisfies Gallery
