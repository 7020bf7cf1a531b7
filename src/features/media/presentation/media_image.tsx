import { ImageOff } from 'lucide-react'
import { type RefObject, useMemo, useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { NetworkImage } from '@/app/widgets/image/network_image'
import { PinchZoom } from '@/app/widgets/pinch_zoom/pinch_zoom'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { Picture } from '@/core/pictures/picture'
import { isPictureLoaded, unsignedMediaUrl } from '@/core/pictures/picture_address'
import { photoOf, thumbnailOf, type VisualMedia } from '../domain/visual_media'
import { blurhashImage } from './blurhash_image'
import styles from './media_image.module.css'

const imageTexts = texts({
  en: { retry: 'Load the picture again' },
  ru: { retry: 'Загрузить картинку ещё раз' },
})

interface MediaImageProps {
  media: VisualMedia
  /** What it shows, for who cannot see it. */
  alt: string
  /** For a tile: a thumbnail is enough, if there is one. A video has nothing else to show. */
  isSmall?: boolean
  /** Two fingers lift it out of its place. */
  isZoomable?: boolean
  /** The element that lies over the picture, and gets the fingers in its place. */
  under?: RefObject<HTMLElement | null>
  /** Called when the whole picture is there. */
  onShown?: () => void
  /** Called when the picture could not be loaded. */
  onFailed?: () => void
}

/**
 * A photo, or the cover of a video, in a box that has its size already. Its colours are there at once, then comes
 * its thumbnail, and both give way to the picture.
 */
export function MediaImage({ media, alt, isSmall, isZoomable, under, onShown, onFailed }: MediaImageProps) {
  const t = useTexts(imageTexts)
  const { id, blurhash } = media
  const thumbnail = thumbnailOf(media)
  const whole = (isSmall && thumbnail) || media.kind === 'video' ? undefined : photoOf(media)
  const shown = whole ?? thumbnail
  const colours = useMemo(() => blurhash && blurhashImage(blurhash), [blurhash])
  const [isWaiting, setIsWaiting] = useState(() => whole && !isPictureLoaded(whole.url))
  const [trouble, setTrouble] = useState<'broken' | 'tried again'>()
  const [retries, setRetries] = useState(0)
  const { before, forget } = useBefore(shown)

  const picture = shown && (
    <NetworkImage
      key={nameOf(shown)}
      picture={shown}
      retries={retries}
      alt={alt}
      onLoad={() => setTrouble(undefined)}
      onShown={() => {
        setIsWaiting(false)
        forget()
        onShown?.()
      }}
      onFailed={() => {
        setTrouble('broken')
        onFailed?.()
      }}
    />
  )
  return (
    <div className={styles.media} style={colours ? { backgroundImage: `url(${colours})` } : undefined}>
      {isWaiting && thumbnail && <NetworkImage picture={thumbnail} alt="" />}
      {before && <NetworkImage key={nameOf(before)} picture={before} retries={retries} alt="" />}
      {isZoomable && picture ? (
        <PinchZoom imageKey={id} under={under} zoomed={() => picture}>
          {picture}
        </PinchZoom>
      ) : (
        picture
      )}
      {trouble && (
        <button
          type="button"
          className={styles.retry}
          title={t.retry}
          aria-label={t.retry}
          aria-busy={trouble === 'tried again'}
          onClick={() => {
            setTrouble('tried again')
            setRetries(retries + 1)
          }}
        >
          {trouble === 'broken' ? <ImageOff aria-hidden="true" /> : <Spinner size={28} stroke={2.5} />}
        </button>
      )}
    </div>
  )
}

const nameOf = ({ url }: Picture) => unsignedMediaUrl(url)

/** What stays until the next picture is there: those of live streams change twice a minute, and would all go blank. */
function useBefore(shown: Picture | undefined) {
  const [now, setNow] = useState(shown)
  const [before, setBefore] = useState<Picture>()
  if (shown && now && nameOf(shown) !== nameOf(now)) {
    const last = before ?? now
    setNow(shown)
    setBefore(nameOf(last) === nameOf(shown) ? undefined : last)
  }
  return { before, forget: () => setBefore(undefined) }
}
