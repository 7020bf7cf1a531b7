import { useState } from 'react'
import { useWhole } from '@/core/use_whole'
import { isSettled } from '@/core/values/settled'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { highlightStoriesProvider, shownHighlightsProvider } from '../highlights/highlight_actions'
import { highlightListProvider } from '../lists/story_lists'
import { NoStory } from './no_story'
import type { StoryReel } from './story_reel'
import { StoryViewer } from './story_viewer'
import styles from './story_viewer.module.css'

const reelOf = (highlight: { id: string; title?: string }): StoryReel => ({
  id: highlight.id,
  stories: highlightStoriesProvider(highlight.id),
  list: highlightListProvider(highlight.id),
  highlight,
})

/** The stories of a highlight, and then those of the next one on the profile. Who opens one story sees no others. */
export default function HighlightScreen({ ownerId, id }: { ownerId: string; id: string }) {
  const { nav, page } = usePage()
  const storyId = page.query.get('story') ?? undefined
  const highlights = useWatch(shownHighlightsProvider(ownerId))
  // Asked for now, though after a restart of the app the others may be waited for.
  useWatch(highlightStoriesProvider(id))
  const isWhole = useWhole(true, storyId !== undefined || isSettled(highlights))
  // As they were at the opening: nobody is to lose their place.
  const [ids, setIds] = useState<readonly string[]>()
  if (!ids && isWhole) {
    const all = highlights.value?.map(each => each.id) ?? []
    setIds(storyId === undefined && all.includes(id) ? all : [id])
  }
  if (!ids)
    return (
      <div className={styles.viewer}>
        <NoStory onClose={() => nav.dismiss(page)} />
      </div>
    )
  const reels = ids.map(id => reelOf(highlights.value?.find(each => each.id === id) ?? { id }))
  return <StoryViewer reels={reels} start={id} storyId={storyId} />
}
