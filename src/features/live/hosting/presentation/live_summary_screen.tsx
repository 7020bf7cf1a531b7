/*
 * Puts a translated title above the summary of one stream and passes the id on; loading, errors
 * and retries are left to the view below.
 */
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { LiveSummaryView } from './live_summary_view'

const screenTexts = texts({ en: { title: 'Stream summary' }, ru: { title: 'Итоги эфира' } })

/** Shown in place of a stream that is over. */
export function LiveSummaryScreen({ streamId }: { streamId: string }) {
  const t = useTexts(screenTexts)
  return (
    <>
      <TopBar title={t.title} />
      <LiveSummaryView streamId={streamId} />
    </>
  )
}
