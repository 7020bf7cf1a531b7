/*
 * Draws the draft of a story from its props and keeps no state of its own. Until the item has its
 * media there is only a spinner with the progress of compressing; after that come the preview with
 * the caption over it, the upload line, the text field, the tags and the share button. Each edit
 * goes up through a callback and comes back as a new prop, so the preview follows the typing.
 * While the story is being published, the field, the tags and the edit button are disabled.
 */
import { Pencil } from 'lucide-react'
import { Button, Spinner } from '@/app/widgets/button/button'
import { TextArea } from '@/app/widgets/fields/text_field'
import { Preparing } from '@/app/widgets/states/states'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { PreparedMedia } from '@/features/media/domain/prepared_media'
import { LocalMediaImage } from '@/features/media/presentation/local_media_image'
import { LocalVideo } from '@/features/media/presentation/local_video'
import type { ComposerItem } from '@/features/media/presentation/media_composer'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { TagPeopleTile } from '@/features/people/presentation/tag_people_sheet'
import styles from './story_draft.module.css'

const draftTexts = texts({
  en: {
    compressing: 'Compressing…',
    photo: 'Photo',
    video: 'Video',
    uploading: 'Uploading…',
    // `size` arrives already formatted, with its unit.
    uploaded: (size: string) => `Uploaded · ${size}`,
    edit: 'Edit',
    caption: 'Write over the photo or video',
    share: 'Share',
  },
  ru: {
    compressing: 'Сжатие…',
    photo: 'Фото',
    video: 'Видео',
    uploading: 'Загрузка…',
    uploaded: size => `Загружено · ${size}`,
    edit: 'Изменить',
    caption: 'Напишите текст поверх фото или видео',
    share: 'Опубликовать',
  },
})

interface StoryDraftProps {
  item: ComposerItem
  isPublishing: boolean
  captionMax: number
  maxTags: number
  caption: string
  /**
   * Gets the text as typed. Only the preview trims it, so a space at the end of a word isn't taken
   * away during typing.
   */
  setCaption: (caption: string) => void
  tagged: readonly UserSummary[]
  setTagged: (tagged: readonly UserSummary[]) => void
  /** Null for a picture that can't be edited. */
  edit: (() => unknown) | null
  share: () => unknown
}

/**
 * Rounds to whole percents: 0.456 gives "46%", and 0.996 already gives "100%" although the work is
 * not quite done.
 */
const percent = (fraction: number) => `${Math.round(fraction * 100)}%`

/** The picture as it will be seen, and what is said over it. */
export function StoryDraft({ item, isPublishing, ...words }: StoryDraftProps) {
  const t = useTexts(draftTexts)
  const l10n = useLocalizations()
  // `progress` serves both phases: it is shown as compressing while there is no media and as
  // uploading afterwards. An `error` takes the place of the upload text only when the story is not
  // being published.
  const { media, progress, isUploaded, error } = item
  if (!media)
    return (
      <Preparing>
        <Spinner size={36} stroke={3} />
        {t.compressing} {progress > 0 && percent(progress)}
      </Preparing>
    )
  const { captionMax, maxTags, caption, setCaption, tagged, setTagged, edit, share } = words
  // Counts what is stored for the item: a video of 900 bytes with a thumbnail of 100 is shown as
  // 1000, and a file without a thumbnail counts alone.
  const size = media.file.content.size + (media.thumbnail?.content.size ?? 0)
  return (
    <>
      <div className={styles.draft}>
        <div className={styles.stage}>
          <div className={styles.preview}>
            <Media media={media} />
            {caption.trim() && <p className={styles.caption}>{caption.trim()}</p>}
          </div>
        </div>
        <div className={styles.upload}>
          <progress value={isUploaded ? 1 : progress} aria-label={t.uploading} />
          {error === undefined || isPublishing ? (
            <span>
              {isUploaded ? t.uploaded(l10n.formatFileSize(size)) : `${t.uploading} ${percent(progress)}`}
            </span>
          ) : (
            <span role="alert">{userFacingMessage(l10n, error)}</span>
          )}
          {edit && (
            <Button
              kind="outlined"
              compact
              icon={<Pencil aria-hidden="true" />}
              disabled={isPublishing}
              onClick={edit}
            >
              {t.edit}
            </Button>
          )}
        </div>
        <div className={styles.field}>
          <TextArea
            label={t.caption}
            value={caption}
            onChanged={setCaption}
            minLines={1}
            maxLines={3}
            maxLength={captionMax}
            autoCapitalize="sentences"
            disabled={isPublishing}
          />
        </div>
        <TagPeopleTile tagged={tagged} onChanged={setTagged} max={maxTags} disabled={isPublishing} />
      </div>
      <div className={styles.share}>
        <Button busy={isPublishing} onClick={share}>
          {t.share}
        </Button>
      </div>
    </>
  )
}

/**
 * Anything that isn't a video is drawn as an image from its file. The video gets the whole media
 * object instead.
 */
function Media({ media }: { media: PreparedMedia }) {
  const t = useTexts(draftTexts)
  return media.kind === 'video' ? (
    <LocalVideo media={media} name={t.video} />
  ) : (
    <LocalMediaImage file={media.file} alt={t.photo} />
  )
}
