/*
 * Shows the palette in a low phone frame, once with the reactions for everybody and once with
 * those of Tavo+, with a fixed place and a `choose` that does nothing.
 */
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { reactionsFor } from '../domain/reaction'
import { ReactionPalette } from './reaction_palette'

const palette = (hasTavoPlus: boolean) => (
  <Phone height={140}>
    <ReactionPalette
      place={{ right: 60, bottom: 48 }}
      offered={reactionsFor(hasTavoPlus)}
      current="fire"
      choose={() => {}}
    />
  </Phone>
)

export default {
  'for everybody': palette(false),
  'with Tavo+': palette(true),
} satisfies Gallery
