import { PinchZoom } from '@/app/widgets/pinch_zoom/pinch_zoom'
import type { LocalFile } from '../domain/prepared_media'
import styles from './media_image.module.css'
import { useLocalAddress } from './use_local_address'

interface LocalMediaImageProps {
  file: LocalFile
  /** What it shows, for who cannot see it. */
  alt: string
  /** Two fingers lift it out of its place. */
  isZoomable?: boolean
}

/** A photo that is still on its way from this phone, whole, in a box that has its size already. */
export function LocalMediaImage({ file: { content, width, height }, alt, isZoomable }: LocalMediaImageProps) {
  const address = useLocalAddress(content)
  const picture = address !== undefined && <img src={address} alt={alt} width={width} height={height} />
  return (
    <div className={styles.local}>
      {picture && isZoomable ? (
        <PinchZoom imageKey={address} zoomed={() => picture}>
          {picture}
        </PinchZoom>
      ) : (
        picture
      )}
    </div>
  )
}
