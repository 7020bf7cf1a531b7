import { accountList } from '@/core/paging/account_list'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { controllerFamily } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { keepFresh } from '../../presentation/keep_fresh'
import { hostingRepositoryProvider } from '../data/hosting_repository'
import type { LiveVisitor } from '../domain/stream_summary'

/** In milliseconds: how often the summary is read anew, and until when. Some phones report late what they played, … */
const [freshness, lateness] = [5_000, 60_000]
/** … and all others when they hear of the end: the first summary can't know of that. */
const firstWords = 1_000

export const liveSummaryProvider = controllerFamily('liveSummary', (ref, streamId: string) => {
  const { summary } = ref.watch(hostingRepositoryProvider)
  const loaded = new LoadedValue(() => summary(streamId))
  ref.onDispose(after(firstWords, () => loaded.upkeep.mayHaveChanged()))
  ref.onDispose(after(lateness, keepFresh(ref, loaded, freshness)))
  return accountValue(ref, loaded)
})

interface VisitorsKey {
  streamId: string
  /** Those who were on stage, not those who watched. */
  guests: boolean
}

export const liveVisitorsProvider = controllerFamily(
  'liveVisitors',
  (ref, { streamId, guests }: VisitorsKey) => {
    const { summaryVisitors } = ref.watch(hostingRepositoryProvider)
    return accountList<LiveVisitor>(ref, {
      keyOf: each => each.id,
      fetchPage: before => summaryVisitors(streamId, before, guests),
    })
  },
)
