import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { ImageAttachment } from '@/features/media/domain/visual_media'
import { MediaImage } from '@/features/media/presentation/media_image'
import { usePage } from '@/platform/navigation/use_page'
import styles from './message_photo.module.css'

const photoTexts = texts({
  en: { open: 'Open photo' },
  ru: { open: 'Открыть фото' },
})

/** Width divided by height. Taller and wider photos are cut here, and whole on their own page. */
const narrowest = 0.65
const widest = 2

interface MessagePhotoProps {
  photo: ImageAttachment
  /** The page that shows the photo alone. */
  location: string
}

/** A photo, in a box that has its size before the picture is there: nothing around it moves. */
export function MessagePhoto({ photo, location }: MessagePhotoProps) {
  const t = useTexts(photoTexts)
  const { nav } = usePage()
  const aspect = Math.min(widest, Math.max(narrowest, photo.width / photo.height))
  return (
    <div className={styles.photo} style={{ aspectRatio: aspect }}>
      <button type="button" aria-label={t.open} onClick={() => void nav.push(location)} />
      <MediaImage media={photo} alt="" isSmall={photo.thumbnailUrl !== undefined} />
    </div>
  )
}
