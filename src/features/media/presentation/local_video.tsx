import { useSilentFilm } from '@/core/lifecycle/use_silent_film'
import type { PreparedMedia } from '../domain/prepared_media'
import styles from './media_image.module.css'
import { useLocalAddress } from './use_local_address'

/** A video that is still on its way from this phone: whole, without a sound, again and again. */
export function LocalVideo({ media: { file, thumbnail }, name }: { media: PreparedMedia; name: string }) {
  const address = useLocalAddress(file.content)
  const poster = useLocalAddress(thumbnail?.content)
  const video = useSilentFilm(address)
  return (
    <div className={styles.local}>
      <video ref={video} src={address} poster={poster} aria-label={name} muted playsInline />
    </div>
  )
}
