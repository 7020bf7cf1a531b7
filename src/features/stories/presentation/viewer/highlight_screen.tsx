import { useState } from 'react'
import { useScope } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { highlightStoriesProvider, shownHighlightsProvider } from '../highlights/highlight_actions'
import { highlightListProvider } from '../lists/story_lists'
import { type Reel, StoryViewer } from './story_viewer'

const reelOf = (highlight: { id: string; title?: string }): Reel => ({
  id: highlight.id,
  stories: highlightStoriesProvider(highlight.id),
  list: highlightListProvider(highlight.id),
  highlight,
})

/** The stories of a highlight, and then those of the next one on the profile, for who comes from there. */
export default function HighlightScreen({ ownerId, id }: { ownerId: string; id: string }) {
  const { page } = usePage()
  const scope = useScope()
  const storyId = page.query.get('story') ?? undefined
  const [reels] = useState(() => {
    const all = scope.read(shownHighlightsProvider(ownerId)).value?.map(reelOf) ?? []
    const own = all.find(reel => reel.id === id) ?? reelOf({ id })
    return storyId === undefined && all.includes(own) ? all : [own]
  })
  return <StoryViewer reels={reels} start={id} storyId={storyId} />
}
