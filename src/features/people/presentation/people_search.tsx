/*
 * Searches members by what is typed and draws the outcome. `peopleSearchProvider` holds one search
 * for each text, `useFoundPeople` turns such a provider into results with a way to retry, and
 * `PeopleSearchResults` chooses between hint, rows, error and placeholder. The same minimum length
 * is read by the search and by the view, so the hint about typing more agrees with what is really
 * searched.
 */
import type { ReactNode } from 'react'
import { SkeletonRows } from '@/app/widgets/skeleton/skeleton'
import { LastAnswer, useLastAnswer } from '@/app/widgets/states/last_answer'
import { EmptyHint, ErrorRetry } from '@/app/widgets/states/states'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { queryIsLongEnough, searchAsYouType } from '@/core/network/search_as_you_type'
import { controllerFamily, type Loaded, type Provider } from '@/platform/container/container'
import { useScope, useWatch } from '@/platform/container/react'
import { peopleRepositoryProvider } from '../data/people_repository'
import { searchMinProvider } from '../domain/people_limits'
import type { UserSummary } from '../domain/user_summary'

/** The members whose name or username has what somebody types. */
export const peopleSearchProvider = controllerFamily('peopleSearch', (ref, text: string) => {
  const people = ref.watch(peopleRepositoryProvider)
  const searchMin = ref.watch(searchMinProvider)
  return searchAsYouType(ref, text, searchMin, (query, signal) => people.search(query, signal))
})

/** What `PeopleSearchResults` needs of a provider such as `peopleSearchProvider`. */
export function useFoundPeople(provider: Provider<Loaded<readonly UserSummary[]>>) {
  const scope = useScope()
  // A retry invalidates only the provider it was given, so searches for other texts are left
  // alone.
  return { results: useWatch(provider), onRetry: () => scope.invalidate(provider) }
}

const resultTexts = texts({
  en: { nobody: 'No one found' },
  ru: { nobody: 'Никого не нашли' },
})

interface PeopleSearchResultsProps {
  query: string
  results: Loaded<readonly UserSummary[]>
  onRetry: () => unknown
  row: (user: UserSummary) => ReactNode
  /** Shown while nothing is typed. Without this, the results show then, too. */
  idle?: ReactNode
  /** The text for when nobody was found. */
  empty?: string | undefined
}

/** What every picker of people shows below its field. */
export function PeopleSearchResults({
  query,
  onRetry,
  row,
  idle,
  empty,
  ...props
}: PeopleSearchResultsProps) {
  const t = useTexts(resultTexts)
  const counted = useTexts(countedTexts)
  const searchMin = useWatch(searchMinProvider)
  // This stays above the early returns, since hooks must run in the same order at each render.
  const results = useLastAnswer(props.results)
  const hasText = query.trim() !== ''
  // `null` counts as given and shows nothing, while an `idle` left out lets the results through. A
  // query of blanks is treated as nothing typed.
  if (!hasText && idle !== undefined) return idle
  if (hasText && !queryIsLongEnough(query, searchMin))
    return <EmptyHint text={counted.typeAtLeast(searchMin)} />
  const { value, error, busy } = results
  // The order decides what wins. Rows that were found stay while a newer answer is on its way,
  // marked as old. An empty list is believed only once nothing is busy; until then it gets the
  // placeholder rows. An error shows only when there is no value at all and no attempt is running.
  if (value?.length) return <LastAnswer isOld={busy}>{value.map(row)}</LastAnswer>
  if (value && !busy) return <EmptyHint text={empty ?? t.nobody} />
  return error !== undefined && !busy ? (
    <ErrorRetry error={error} onRetry={onRetry} />
  ) : (
    <SkeletonRows count={3} />
  )
}
