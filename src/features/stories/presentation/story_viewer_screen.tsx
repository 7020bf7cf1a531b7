import { useState } from 'react'
import { useScope } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { AuthorReel } from './author_reel'
import { storyTrayProvider } from './story_tray'
import styles from './story_viewer_screen.module.css'

/**
 * Plays the stories of a member over the whole screen, and then those of the next one in the tray. Who opens one story
 * by its id sees only its author.
 */
export default function StoryViewerScreen({ authorId }: { authorId: string }) {
  const { nav, page } = usePage()
  const scope = useScope()
  const storyId = page.query.get('story') ?? undefined
  const [authorIds] = useState(() => {
    const tray = storyId === undefined ? scope.read(storyTrayProvider).value?.items : undefined
    const ids = tray?.map(({ author }) => author.id) ?? []
    return ids.includes(authorId) ? ids : [authorId]
  })
  const [{ place, way }, setPlace] = useState(() => ({ place: authorIds.indexOf(authorId), way: 1 }))

  const close = () => nav.dismiss(page)
  /** False: there is nobody on that side. */
  const leave = (way: number) => {
    if (!authorIds[place + way]) return false
    setPlace({ place: place + way, way })
    return true
  }
  const first = Math.max(0, place - 1)
  return (
    <div className={styles.viewer}>
      {authorIds.slice(first, place + 2).map((id, i) => (
        <div
          key={id}
          className={styles.author}
          style={{ transform: `translateX(${(first + i - place) * 100}%)` }}
          inert={first + i !== place}
        >
          <AuthorReel
            authorId={id}
            storyId={storyId}
            isActive={first + i === place}
            onEnd={() => leave(1) || close()}
            onStart={() => leave(-1)}
            onEmpty={() => leave(way) || close()}
            onClose={close}
          />
        </div>
      ))}
    </div>
  )
}
