/*
 * Draws one reel sound as a list row: whose it is, and its length in minutes and seconds.
 */
import { AudioLines, Plus } from 'lucide-react'
import { ListRow } from '@/app/widgets/rows/list_row'
import { useTexts } from '@/core/l10n/react'
import { formatMinutesSeconds } from '@/core/l10n/time_formats'
import type { ReelSound } from '../data/reel_sounds'
import { reelSoundTexts } from '../domain/reel_sound_texts'

interface ReelSoundRowProps {
  sound: ReelSound
  /**
   * Without it the row gets neither a click handler nor the plus sign, and only informs, as in the
   * sheet.
   */
  choose?: () => void
}

export function ReelSoundRow({ sound: { authorName, durationMs }, choose }: ReelSoundRowProps) {
  const t = useTexts(reelSoundTexts)
  return (
    <ListRow
      icon={<AudioLines size={24} aria-hidden="true" />}
      title={t.by(authorName)}
      subtitle={formatMinutesSeconds(durationMs)}
      {...(choose && { onClick: choose, trailing: <Plus size={20} aria-hidden="true" /> })}
    />
  )
}
