import { Images, Video } from 'lucide-react'
import { texts } from '@/core/l10n/texts'
import type { VisualMedia } from '@/features/media/domain/visual_media'
import { MediaImage } from '@/features/media/presentation/media_image'
import type { Post } from '../domain/post'
import styles from './post_cover.module.css'

/** The names of links that show only a post's cover. */
export const coverTexts = texts({
  en: {
    image: (author: string) => `Post by ${author}`,
    video: (author: string) => `Video by ${author}`,
  },
  ru: {
    image: author => `Публикация: ${author}`,
    video: author => `Видео: ${author}`,
  },
})

interface PostCoverProps {
  post: Post
  /** The photo or video that stands for the whole post. */
  shown: VisualMedia
}

/** A post as one small picture, in a box that has its size: a mark tells an album or a video from a photo. */
export function PostCover({ post: { media }, shown }: PostCoverProps) {
  const Kind = media.length > 1 ? Images : shown.kind === 'video' ? Video : undefined
  return (
    <>
      <MediaImage media={shown} alt="" isSmall />
      {Kind && <Kind size={18} className={styles.kind} aria-hidden="true" />}
    </>
  )
}
