import { useState } from 'react'
import { useScope } from '@/platform/container/react'
import { highlightsProvider } from './highlights'
import { highlightStoriesProvider } from './story_lists'
import { type Reel, StoryViewer } from './story_viewer'

const reelOf = (highlight: { id: string; title?: string }): Reel => ({
  id: highlight.id,
  stories: highlightStoriesProvider(highlight.id),
  highlight,
})

/** The stories of a highlight, and then those of the next one on the profile, for who comes from there. */
export default function HighlightScreen({ ownerId, id }: { ownerId: string; id: string }) {
  const scope = useScope()
  const [reels] = useState(() => {
    const all = scope.read(highlightsProvider(ownerId)).value?.map(reelOf) ?? []
    return all.some(reel => reel.id === id) ? all : [reelOf({ id })]
  })
  return <StoryViewer reels={reels} start={id} />
}
