import type { Gallery } from '@/gallery/gallery'
import { Chip, Chips } from './chips'

const words = ['#sunrise', '#прогулки_по_городу', '#2027']
const chips = words.map(word => (
  <Chip key={word} removeLabel={word} onRemove={() => {}}>
    {word}
  </Chip>
))

export default {
  'in several lines': <Chips>{chips}</Chips>,
  'on one line': <Chips onOneLine>{chips}</Chips>,
} satisfies Gallery
