/*
 * Fills the screen with one post: Reel resolves the id through PostContent, and Videos joins the
 * player, the heart of a double tap and the overlay. What the player reports about playing goes
 * both to the overlay and to the record of what was watched. The map of chosen videos belongs to
 * the caller and is written here, so a reel that is mounted again starts at the video where it was
 * left.
 */
import { Heart } from 'lucide-react'
import { useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { EmptyHint } from '@/app/widgets/states/states'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { VideoAttachment } from '@/features/media/domain/visual_media'
import { VideoLayer } from '@/features/media/playback/video_layer'
import { useWatch } from '@/platform/container/react'
import { type Post, videosOf } from '../../domain/post'
import { postActionsProvider } from '../post_actions'
import { PostContent } from '../post_content'
import { postProvider } from '../post_provider'
import styles from './reel.module.css'
import { ReelOverlay } from './reel_overlay'
import { ReelVideos } from './reel_videos'
import { useWatched } from './use_watched'

const reelTexts = texts({
  en: { gone: "This post isn't available" },
  ru: { gone: 'Публикация недоступна' },
})

interface ReelProps {
  id: string
  isCurrent: boolean
  nextId: string | undefined
  /** By post id, the id of the video at which the member has left an album. */
  chosen: Map<string, string>
  isChosenByService: boolean
}

/** A post whose videos fill the screen, with all that can be done with it. */
export function Reel({ id, ...options }: ReelProps) {
  const t = useTexts(reelTexts)
  const gone = (
    <div className={styles.middle}>
      <EmptyHint text={t.gone} />
    </div>
  )
  const loading = (
    <div className={styles.middle}>
      <Spinner size={36} stroke={3} />
    </div>
  )
  return (
    <PostContent id={id} loading={loading} gone={gone}>
      {post => (videosOf(post).length > 0 ? <Videos post={post} {...options} /> : gone)}
    </PostContent>
  )
}

/**
 * Expects a post with at least one video, which Reel checks before rendering it. The non-null
 * assertions on videoToStart below rest on that.
 */
function Videos({
  post,
  isCurrent,
  nextId,
  chosen,
  isChosenByService,
}: Omit<ReelProps, 'id'> & { post: Post }) {
  const { id, liked } = post
  const videos = videosOf(post)
  const actions = useWatch(postActionsProvider)
  const { runUserAction } = useUserActions()
  const watched = useWatched(id)
  const [isPlaying, setIsPlaying] = useState(false)
  // Counts double taps. The number is also the key of the heart, so each further tap mounts a new
  // icon and its appearance starts over.
  const [hearts, setHearts] = useState(0)
  const [shown, setShown] = useState(() => videoToStart(post, chosen)!.id)
  // Picks from the next post the very video that its own reel would start with, and hands it to
  // the player.
  const next = useWatch(postProvider(nextId ?? ''), post => post && videoToStart(post, chosen))

  // A double tap shows the heart every time but calls toggleLike only while the post is not liked,
  // because a toggle on a liked post would take the like back.
  const like = () => {
    setHearts(hearts + 1)
    if (!liked) void runUserAction(() => actions.toggleLike(id))
  }
  const tellPlaying = (isPlaying: boolean) => {
    setIsPlaying(isPlaying)
    watched.playing(isPlaying)
  }
  return (
    <article className={styles.reel} aria-label={post.author.displayName}>
      <ReelVideos
        videos={videos}
        isCurrent={isCurrent}
        start={videoToStart(post, chosen)!.id}
        onChosen={videoId => {
          // Writing to the map renders nothing by itself. The state set after it is what brings
          // the overlay to the new video.
          chosen.set(id, videoId)
          setShown(videoId)
        }}
        player={video => (
          <VideoLayer
            video={video}
            loops
            onDoubleTap={like}
            onPlaying={tellPlaying}
            onCompleted={watched.completed}
            next={next}
          />
        )}
      />
      {hearts > 0 && <Heart key={hearts} className={styles.heart} aria-hidden="true" />}
      <ReelOverlay
        post={post}
        video={videos.find(video => video.id === shown)}
        isCurrent={isCurrent}
        isPlaying={isPlaying}
        onNotInterested={isChosenByService ? () => actions.notInterested(id) : undefined}
      />
    </article>
  )
}

/**
 * Falls back to the first video when none was chosen or the chosen one is no longer in the post.
 * The result is undefined only for a post without videos.
 */
function videoToStart(post: Post, chosen: ReadonlyMap<string, string>): VideoAttachment | undefined {
  const videos = videosOf(post)
  return videos.find(({ id }) => id === chosen.get(post.id)) ?? videos[0]
}
