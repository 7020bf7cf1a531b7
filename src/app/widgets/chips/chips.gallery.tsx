/*
 * Shows removable chips in both layouts and a choice of one; the handlers do nothing, so a tap
 * changes nothing.
 */
import type { Gallery } from '@/gallery/gallery'
import { Chip, Chips } from './chips'
import { ChoiceChips } from './choice_chips'

/**
 * Each word is also the key of its chip, so no two may be alike.
 */
const words = ['#sunrise', '#прогулки_по_городу', '#2027']
const chips = words.map(word => (
  <Chip key={word} removeLabel={word} onRemove={() => {}}>
    {word}
  </Chip>
))

export default {
  'in several lines': <Chips>{chips}</Chips>,
  'on one line': <Chips onOneLine>{chips}</Chips>,
  'one of several': (
    <ChoiceChips
      label="Reports"
      options={['Открытые', 'Нарушения', 'Отклонённые', 'Все остальные'].map(label => ({
        label,
        value: label,
      }))}
      value="Нарушения"
      onChanged={() => {}}
    />
  ),
} satisfies Gallery
