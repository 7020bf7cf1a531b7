/*
 * Lists the visitors of one stream in a sheet, page by page. The same `list` selects both the
 * state and the controller, so what is shown and what loads more belong together; its `guests`
 * flag also chooses the title.
 */
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { EmptyHint } from '@/app/widgets/states/states'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { formatHourMinute } from '@/core/l10n/time_formats'
import { UserTile } from '@/features/people/presentation/user_tile'
import { useOperations, useWatch } from '@/platform/container/react'
import type { LiveVisitor } from '../domain/stream_summary'
import { liveVisitorsProvider } from './live_summary'

/**
 * The summary view takes the wording of its two buttons from here, so a button and the sheet it
 * opens carry the same words.
 */
export const visitorsTexts = texts({
  en: { viewers: 'Who watched', guests: 'All on-air participants', nobody: 'No viewers yet' },
  ru: { viewers: 'Кто смотрел', guests: 'Все участники эфира', nobody: 'Зрителей пока нет' },
})

/** In a sheet: all who watched a stream, or all who were on stage. */
export function LiveVisitors(list: { streamId: string; guests: boolean }) {
  const t = useTexts(visitorsTexts)
  return (
    <>
      <AppSheetHeader title={list.guests ? t.guests : t.viewers} />
      <PagedView
        state={useWatch(liveVisitorsProvider(list))}
        controller={useOperations(liveVisitorsProvider(list))}
        row={row}
        empty={<EmptyHint text={t.nobody} />}
      />
    </>
  )
}

/**
 * A plain function can't call hooks, so it hands the visitor to a component that can.
 */
const row = (visitor: LiveVisitor) => <Visitor {...visitor} />

/**
 * The subtitle gives the hour and minute of the visit without its date.
 */
function Visitor({ user, viewedAt, reactions }: LiveVisitor) {
  const counted = useTexts(countedTexts)
  return <UserTile user={user} subtitle={`${formatHourMinute(viewedAt)} · ${counted.reactions(reactions)}`} />
}
