/*
 * Switches one page between recommended posts and searching. Focusing the field starts the search:
 * while it is empty the recent visits show, and any other text shows results. Results and recent
 * visits share one open function, which records the visit and then goes to it. The back button and
 * the navigation guard both end the search through stop, which also clears the field.
 */
import { type FormEvent, useRef, useState } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { SearchField } from '@/app/widgets/fields/search_field'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { SkeletonGrid } from '@/app/widgets/skeleton/skeleton'
import { EmptyHint } from '@/app/widgets/states/states'
import { useUserActions } from '@/core/errors/react'
import { BackIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { queryIsLongEnough } from '@/core/network/search_as_you_type'
import { searchMinProvider } from '@/features/people/domain/people_limits'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { hashtagFromInput } from '@/features/posts/domain/hashtag'
import { hashtagMaxProvider } from '@/features/posts/domain/post_limits'
import { hashtagLocation, postLocation } from '@/features/posts/posts_locations'
import { recommendedFeedProvider } from '@/features/posts/presentation/post_lists'
import { PostTile } from '@/features/posts/presentation/post_tile'
import { useSeen } from '@/features/posts/presentation/use_seen'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { useGuard, usePage } from '@/platform/navigation/use_page'
import { hideKeyboard } from '@/platform/screen/keyboard'
import type { SearchVisit } from '../domain/search_visit'
import { RecentSearches } from './recent_searches'
import { searchHistoryProvider } from './search_history'
import { SearchResults } from './search_results'
import styles from './search_screen.module.css'

const searchTexts = texts({
  en: {
    hint: 'People and hashtags',
    back: 'Back',
    nothing: 'Nothing to suggest yet — check back later',
  },
  ru: {
    hint: 'Люди и хэштеги',
    back: 'Назад',
    nothing: 'Пока нечего посоветовать\u00a0— загляните позже',
  },
})

/** Finds members and hashtags, and shows what the service has chosen while nobody searches. */
export default function SearchScreen() {
  const t = useTexts(searchTexts)
  const { nav } = usePage()
  const { runUserAction } = useUserActions()
  const openProfile = useOpenProfile()
  const history = useOperations(searchHistoryProvider)
  const searchMin = useWatch(searchMinProvider)
  const hashtagMax = useWatch(hashtagMaxProvider)
  const field = useRef<HTMLInputElement>(null)
  const [typed, type] = useState('')
  const [isSearching, setIsSearching] = useState(false)
  // Only the trimmed text is searched and recorded. The field keeps the raw input, since trimming
  // it there would swallow the space between two words as it is typed.
  const text = typed.trim()

  // The field is rendered in both modes, so the ref is set by the time a handler runs.
  const stopTyping = () => field.current!.blur()
  const stop = () => {
    stopTyping()
    type('')
    setIsSearching(false)
  }
  // While searching, an attempt to leave ends the search and is answered with false. With no
  // search going on there is no guard.
  useGuard(
    isSearching
      ? () => {
          stop()
          return false
        }
      : undefined,
  )

  const open = (visit: SearchVisit) => {
    // Not awaited, so the visit opens at once, even if the history cannot be written.
    void runUserAction(() => history.record(visit))
    // A past query has no page of its own: it goes back into the field, and the focus keeps the
    // search open. A person or a hashtag gives up the focus and opens a page.
    if (visit.kind === 'query') {
      type(visit.query)
      return field.current!.focus()
    }
    stopTyping()
    if (visit.kind === 'person') openProfile(visit.user)
    else void nav.push(hashtagLocation(visit.tag))
  }
  const submit = (event: FormEvent) => {
    // Without this the browser would submit the form itself and load the page anew.
    event.preventDefault()
    // The # is required here although a plain word may name a hashtag too: submitting "#cats"
    // opens the tag, while "cats" is recorded as a query and its results stay.
    const tag = text.startsWith('#') ? hashtagFromInput(text, hashtagMax) : undefined
    if (tag !== undefined) return open({ kind: 'hashtag', tag })
    if (queryIsLongEnough(text, searchMin))
      void runUserAction(() => history.record({ kind: 'query', query: text }))
    // Reached whether or not the query was recorded; giving up the focus leaves the results in
    // view.
    stopTyping()
  }

  return (
    <>
      <form className={styles.bar} onSubmit={submit}>
        {isSearching && <IconButton icon={BackIcon} label={t.back} onClick={stop} />}
        <div className={styles.field}>
          <SearchField
            ref={field}
            hint={t.hint}
            value={typed}
            onChanged={type}
            onFocus={() => setIsSearching(true)}
            autoComplete="off"
          />
        </div>
      </form>
      {isSearching ? (
        <div className={styles.results} onTouchMove={hideKeyboard}>
          <ScrollBody>{text ? <SearchResults text={text} open={open} /> : <Recent open={open} />}</ScrollBody>
        </div>
      ) : (
        <ForYou />
      )}
    </>
  )
}

/**
 * Watches the history apart from the screen, so that it is watched only while the field is empty
 * during a search. Retry invalidates the provider, because a failed load is not repeated by the
 * controller itself: its changes would go on throwing the same error.
 */
function Recent({ open }: { open: (visit: SearchVisit) => void }) {
  const scope = useScope()
  const history = useOperations(searchHistoryProvider)
  return (
    <RecentSearches
      visits={useWatch(searchHistoryProvider)}
      open={open}
      remove={key => history.remove(key)}
      clear={() => history.clear()}
      retry={() => scope.invalidate(searchHistoryProvider)}
    />
  )
}

/**
 * Adds the origin to the post's address, so that the opened page can tell that the post came from
 * the recommendations.
 */
const chosenPost = (id: string) => `${postLocation(id)}?from=recommended`

function ChosenPost({ id }: { id: string }) {
  // useSeen gets the element through this ref, which is why the tile is wrapped in a div of its
  // own.
  const tile = useRef<HTMLDivElement>(null)
  useSeen(tile, id)
  return (
    <div ref={tile}>
      <PostTile id={id} locationOf={chosenPost} showsViews />
    </div>
  )
}

/**
 * Defined outside the component, so PagedView gets the same function on each render.
 */
const cell = (id: string) => <ChosenPost id={id} />

function ForYou() {
  const t = useTexts(searchTexts)
  return (
    <PagedView
      state={useWatch(recommendedFeedProvider)}
      controller={useOperations(recommendedFeedProvider)}
      row={cell}
      columns={3}
      loading={<SkeletonGrid columns={3} count={9} />}
      empty={<EmptyHint text={t.nothing} />}
    />
  )
}
