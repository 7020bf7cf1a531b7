/*
 * Finds hashtags for a typed beginning and draws one of them as a row. The provider is keyed by
 * the text, so each beginning has its own list.
 */
import { Hash } from 'lucide-react'
import { ListRow } from '@/app/widgets/rows/list_row'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useTexts } from '@/core/l10n/react'
import { searchAsYouType } from '@/core/network/search_as_you_type'
import { controllerFamily } from '@/platform/container/container'
import { postsRepositoryProvider } from '../data/posts_repository'
import type { HashtagSuggestion } from '../domain/hashtag'

/** The hashtags in use that begin with what somebody types. */
export const hashtagSuggestionsProvider = controllerFamily('hashtagSuggestions', (ref, start: string) => {
  const repository = ref.watch(postsRepositoryProvider)
  // The signal is passed on to the repository, so that a request can be called off.
  return searchAsYouType(ref, start, 1, (text, signal) => repository.hashtags(text, signal))
})

interface HashtagTileProps {
  suggestion: HashtagSuggestion
  /** When left out, the tile is no button. */
  onClick?: (() => unknown) | undefined
}

/**
 * Without `onClick` the row is disabled, and the property is left out altogether instead of being
 * passed as undefined.
 */
export function HashtagTile({ suggestion: { tag, postsCount }, onClick }: HashtagTileProps) {
  const counted = useTexts(countedTexts)
  return (
    <ListRow
      icon={<Hash aria-hidden="true" />}
      title={`#${tag}`}
      subtitle={counted.posts(postsCount)}
      disabled={!onClick}
      {...(onClick && { onClick })}
    />
  )
}
