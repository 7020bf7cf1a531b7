import { useEffect, useRef } from 'react'
import { useLife } from '@/platform/navigation/use_page'
import type { PreparedMedia } from '../domain/prepared_media'
import styles from './media_image.module.css'
import { useLocalAddress } from './use_local_address'

/** A video that is still on its way from this phone: whole, without a sound, again and again. */
export function LocalVideo({ media: { file, thumbnail }, name }: { media: PreparedMedia; name: string }) {
  const video = useRef<HTMLVideoElement>(null)
  const address = useLocalAddress(file.content)
  const poster = useLocalAddress(thumbnail?.content)
  const { isCurrent } = useLife()
  useEffect(() => {
    if (!address) return
    // Where the phone wants a touch first, the poster stays.
    if (isCurrent) video.current!.play().catch(() => {})
    else video.current!.pause()
  }, [address, isCurrent])
  return (
    <div className={styles.local}>
      <video ref={video} src={address} poster={poster} aria-label={name} muted loop playsInline />
    </div>
  )
}
