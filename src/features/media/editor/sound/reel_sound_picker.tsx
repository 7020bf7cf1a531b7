/*
 * Shows a paged list of sounds under a titled header and hands the chosen one to the caller
 * through `choose`. The list's state and its operations both come from `reelSoundsProvider`, so
 * the component keeps no state of its own. What follows from a choice, closing the sheet included,
 * is left to the caller.
 */
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOperations, useWatch } from '@/platform/container/react'
import type { ReelSound } from '../../data/reel_sounds'
import { reelSoundsProvider } from '../../presentation/reel_sound_list'
import { ReelSoundRow } from '../../presentation/reel_sound_row'

const pickerTexts = texts({
  en: { title: 'Reels sounds', none: 'No Reels sounds yet' },
  ru: { title: 'Звуки Reels', none: 'Пока нет доступных звуков Reels' },
})

/** What others have in their reels, to be laid under one's own. */
export function ReelSoundPicker({ choose }: { choose: (sound: ReelSound) => void }) {
  const t = useTexts(pickerTexts)
  return (
    <>
      <AppSheetHeader title={t.title} />
      <PagedView
        state={useWatch(reelSoundsProvider)}
        controller={useOperations(reelSoundsProvider)}
        row={sound => <ReelSoundRow sound={sound} choose={() => choose(sound)} />}
        empty={<EmptyHint text={t.none} />}
      />
    </>
  )
}
