import { useState } from 'react'
import { useOperations, useScope, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { authorStoriesProvider, storiesTodayProvider } from '../lists/story_lists'
import { storyTrayProvider } from '../lists/story_tray'
import type { StoryReel } from './story_reel'
import { StoryViewer } from './story_viewer'

const reelOf = (authorId: string): StoryReel => ({
  id: authorId,
  stories: storiesTodayProvider(authorId),
  list: authorStoriesProvider(authorId),
})

/**
 * The stories of a member, and then those of the next one in the tray. Who opens one story by its id sees only its
 * author, and so does who comes from where there is no tray.
 */
export default function StoryViewerScreen({ authorId }: { authorId: string }) {
  const { page } = usePage()
  const scope = useScope()
  const storyId = page.query.get('story') ?? undefined
  const [isFromTray] = useState(() => {
    const tray = storyId === undefined ? scope.read(storyTrayProvider).value : undefined
    return tray?.items.some(({ author }) => author.id === authorId) ?? false
  })
  if (isFromTray) return <Tray authorId={authorId} />
  return <StoryViewer reels={[reelOf(authorId)]} start={authorId} storyId={storyId} />
}

function Tray({ authorId }: { authorId: string }) {
  const tray = useOperations(storyTrayProvider)
  const { value } = useWatch(storyTrayProvider)
  // The tray moves authors to its end once their stories were seen. Here everybody keeps their place.
  const [authorIds, setAuthorIds] = useState<readonly string[]>([])
  const more = value?.items.map(({ author }) => author.id).filter(id => !authorIds.includes(id)) ?? []
  if (more.length > 0) setAuthorIds([...authorIds, ...more])
  const isAll = value && value.nextCursor === undefined
  return (
    <StoryViewer
      reels={authorIds.map(reelOf)}
      start={authorId}
      onNearEnd={() => void tray.loadMore()}
      more={isAll ? undefined : { error: value?.loadMoreError, load: () => tray.retryMore() }}
    />
  )
}
