/*
 * Shows what a typed text finds, in up to two sections: people and hashtags. The text decides
 * which of the two searches applies, and each answer comes through useSection together with a way
 * to retry it. SearchResults handles the cases that concern both searches, a text that fits
 * neither and a search without any result. What remains goes to Section, which chooses rows,
 * skeleton or error for its own answer.
 */
import type { ReactNode } from 'react'
import { SectionTitle } from '@/app/widgets/rows/section_title'
import { SkeletonRows } from '@/app/widgets/skeleton/skeleton'
import { LastAnswer, useLastAnswer } from '@/app/widgets/states/last_answer'
import { EmptyHint, ErrorRetry } from '@/app/widgets/states/states'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { queryIsLongEnough } from '@/core/network/search_as_you_type'
import { searchMinProvider } from '@/features/people/domain/people_limits'
import { peopleSearchProvider } from '@/features/people/presentation/people_search'
import { UserTile } from '@/features/people/presentation/user_tile'
import { hashtagFromInput } from '@/features/posts/domain/hashtag'
import { hashtagMaxProvider } from '@/features/posts/domain/post_limits'
import { HashtagTile, hashtagSuggestionsProvider } from '@/features/posts/presentation/hashtag_suggestions'
import type { Loaded, Provider } from '@/platform/container/container'
import { useScope, useWatch } from '@/platform/container/react'
import type { SearchVisit } from '../domain/search_visit'

const resultTexts = texts({
  en: {
    people: 'People',
    hashtags: 'Hashtags',
    none: 'No results found',
    hashtagRule: 'Enter a hashtag using letters, digits or underscores',
  },
  ru: {
    people: 'Люди',
    hashtags: 'Хэштеги',
    none: 'Ничего не найдено',
    hashtagRule: 'Введите хэштег: буквы, цифры или подчёркивание',
  },
})

interface SearchResultsProps {
  /** What the member has typed, without space around it, and not empty. */
  text: string
  open: (visit: SearchVisit) => void
}

/** The people and the hashtags that somebody may mean. */
export function SearchResults({ text, open }: SearchResultsProps) {
  const t = useTexts(resultTexts)
  const counted = useTexts(countedTexts)
  const searchMin = useWatch(searchMinProvider)
  const hashtagMax = useWatch(hashtagMaxProvider)
  // A leading # rules people out however long the text is; without it, people and hashtags may
  // both be searched at once.
  const namesPeople = !text.startsWith('#') && queryIsLongEnough(text, searchMin)
  const hashtag = hashtagFromInput(text, hashtagMax)
  // Hooks must run in the same order on every render, so both searches are watched before the
  // first return. One that does not apply gets an empty string, and its answer is ignored below.
  const people = useSection(peopleSearchProvider(namesPeople ? text : ''))
  const hashtags = useSection(hashtagSuggestionsProvider(hashtag ?? ''))

  // Neither search can run, so the hint says what to change: the characters after a #, or
  // otherwise the length of the text.
  if (!namesPeople && hashtag === undefined)
    return <EmptyHint text={text.startsWith('#') ? t.hashtagRule : counted.typeAtLeast(searchMin)} />
  // Without a value the length is undefined, not 0, so a search that is still loading or has
  // failed does not count as empty.
  const isEmpty = ({ answer: { value, busy } }: { answer: Loaded<readonly unknown[]> }) =>
    value?.length === 0 && !busy
  // The shared hint waits until each search that applies has ended with nothing. If only people
  // come back empty, their section hides itself and the hashtags stand alone.
  if ((!namesPeople || isEmpty(people)) && (hashtag === undefined || isEmpty(hashtags)))
    return <EmptyHint text={t.none} />
  return (
    <>
      {namesPeople && (
        <Section title={t.people} {...people}>
          {user => <UserTile key={user.id} user={user} onClick={() => open({ kind: 'person', user })} />}
        </Section>
      )}
      {hashtag !== undefined && (
        <Section title={t.hashtags} {...hashtags}>
          {found => (
            <HashtagTile
              key={found.tag}
              suggestion={found}
              onClick={() => open({ kind: 'hashtag', tag: found.tag })}
            />
          )}
        </Section>
      )}
    </>
  )
}

function useSection<T>(provider: Provider<Loaded<readonly T[]>>) {
  const scope = useScope()
  // The retry invalidates the provider for this very text, and leaves the other section's answer
  // alone.
  return { answer: useLastAnswer(useWatch(provider)), retry: () => scope.invalidate(provider) }
}

interface SectionProps<T> {
  title: string
  answer: Loaded<readonly T[]>
  retry: () => void
  children: (item: T) => ReactNode
}

function Section<T>({ title, answer: { value, error, busy }, retry, children }: SectionProps<T>) {
  if (value?.length === 0 && !busy) return null
  // The order of the cases matters. Rows that exist are kept during a refresh, marked as old, and
  // are preferred to an error. An empty list gets here only while busy and shows the skeleton, so
  // the last case is an answer with neither rows nor work under way.
  const rows = value?.length ? (
    <LastAnswer isOld={busy}>{value.map(children)}</LastAnswer>
  ) : busy ? (
    <SkeletonRows count={3} />
  ) : (
    <ErrorRetry error={error} onRetry={retry} />
  )
  return (
    <section>
      <SectionTitle text={title} />
      {rows}
    </section>
  )
}
