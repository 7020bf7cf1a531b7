import { useMemo } from 'react'
import { NetworkImage } from '@/app/widgets/image/network_image'
import type { VisualMedia } from '../domain/visual_media'
import { blurhashImage } from './blurhash_image'
import styles from './media_image.module.css'

interface MediaImageProps {
  media: VisualMedia
  /** What it shows, for who cannot see it. */
  alt: string
}

/** A photo, or the cover of a video, in a box that has its size already. Its colours are there at once. */
export function MediaImage({ media, alt }: MediaImageProps) {
  const { kind, url, thumbnailUrl, blurhash } = media
  const colours = useMemo(() => blurhash && blurhashImage(blurhash), [blurhash])
  return (
    <div className={styles.media} style={colours ? { backgroundImage: `url(${colours})` } : undefined}>
      <NetworkImage className={styles.picture} url={kind === 'video' ? thumbnailUrl : url} alt={alt} />
    </div>
  )
}
