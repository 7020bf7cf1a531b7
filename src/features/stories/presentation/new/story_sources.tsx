/*
 * Offers three ways to get the medium of a story: the gallery, the camera for a photo and the
 * camera for a video. Each row waits for its picker and hands the result to `take` as it is, so
 * the parent decides what becomes of it. The time limit is used here only for the subtitles.
 */
import { Camera, Images, type LucideIcon, Video } from 'lucide-react'
import { ScrollBody } from '@/app/widgets/layout/scroll_body'
import { ListRow } from '@/app/widgets/rows/list_row'
import { countedTexts } from '@/core/l10n/counted_texts'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { type PickedMedia, pickMedia, recordVideo, takePhoto } from '@/features/media/data/media_picker'
import styles from './story_sources.module.css'

const sourceTexts = texts({
  en: {
    gallery: 'Gallery',
    photo: 'Take a photo',
    video: 'Record a video',
    small: 'Photos and videos are compressed on your phone before sending — fast and easy on your data.',
  },
  ru: {
    gallery: 'Галерея',
    photo: 'Снять фото',
    video: 'Снять видео',
    small: 'Фото и видео сжимаются на телефоне перед отправкой\u00a0— быстро и без лишнего трафика.',
  },
})

interface StorySourcesProps {
  maxVideoMs: number
  take: (picked: readonly PickedMedia[]) => void
}

/** Where the picture of a story comes from. */
export function StorySources({ maxVideoMs, take }: StorySourcesProps) {
  const t = useTexts(sourceTexts)
  const counted = useTexts(countedTexts)
  // Rounded down, so that the text never promises more than the limit: 59 999 ms is shown as 59
  // seconds.
  const seconds = Math.floor(maxVideoMs / 1000)
  // Builds one row. `take` runs only after `pick` has resolved, so a picker that fails hands over
  // nothing. `more` is left out for photos, which have no time limit to show.
  const source = (
    Icon: LucideIcon,
    title: string,
    pick: () => Promise<readonly PickedMedia[]>,
    more?: { subtitle: string },
  ) => (
    <div className={styles.source}>
      <ListRow
        icon={<Icon color="var(--accent)" aria-hidden="true" />}
        title={title}
        {...more}
        onClick={async () => take(await pick())}
      />
    </div>
  )
  return (
    <ScrollBody>
      <div className={styles.sources}>
        {source(Images, t.gallery, () => pickMedia(1), { subtitle: counted.photoOrVideoUpTo(seconds) })}
        {source(Camera, t.photo, takePhoto)}
        {source(Video, t.video, recordVideo, { subtitle: counted.upToSeconds(seconds) })}
        <p>{t.small}</p>
      </div>
    </ScrollBody>
  )
}
