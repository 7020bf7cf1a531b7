/*
 * Shows what was reported in a case: first the words, then each piece of media. The kind of the
 * content picks the layout of the words, and a reported message is shown with the lines of its
 * conversation around it. Media is drawn by its own kind, independently of the words, so any
 * content can come with none or with several pieces.
 */
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { InlineVideo } from '@/features/media/playback/inline_video'
import { MediaImage } from '@/features/media/presentation/media_image'
import { VoiceNote } from '@/features/media/presentation/voice_note'
import { reportTargetLabel } from '@/features/moderation/domain/report_target'
import type { CaseDetails } from '../../domain/moderation_case'
import type { ConversationLine, ReportedContent } from '../../domain/reported_content'
import { OwnWords } from '../own_words'
import styles from './reported_content_view.module.css'

const contentTexts = texts({
  en: {
    underPost: (caption: string) => `Under the post: ${caption}`,
    underNoCaption: 'no caption',
    noCaption: 'No caption',
    title: (words: string) => `"${words}"`,
    author: 'Author: ',
    other: 'Other person: ',
    attachment: 'attachment',
    post: 'post',
    call: 'call',
    deleted: 'deleted',
    photo: 'Reported photo',
    video: 'Reported video',
  },
  ru: {
    underPost: caption => `Под публикацией: ${caption}`,
    underNoCaption: 'без подписи',
    noCaption: 'Без подписи',
    title: words => `«${words}»`,
    author: 'Автор: ',
    other: 'Собеседник: ',
    attachment: 'вложение',
    post: 'публикация',
    call: 'звонок',
    deleted: 'удалено',
    photo: 'Фото из жалобы',
    video: 'Видео из жалобы',
  },
})

/**
 * Taken from CaseDetails by index, so the type follows the domain without a second declaration.
 */
type Media = CaseDetails['media'][number]

/** The reported content, as it was when it was reported. */
export function ReportedContentView({ content, media }: Pick<CaseDetails, 'content' | 'media'>) {
  return (
    <div className={styles.content}>
      <Words content={content} />
      {media.map(each => (
        <MediaPreview key={each.id} media={each} />
      ))}
    </div>
  )
}

function Words({ content }: { content: ReportedContent }) {
  const t = useTexts(contentTexts)
  // Each case narrows the content to its own fields. Text goes through OwnWords for the bio, the
  // comment and the lines of a conversation, while captions, titles and plain text are put
  // straight into a paragraph.
  switch (content.kind) {
    case 'profile':
      return (
        <>
          <p>
            {content.displayName}
            {content.username && ` @${content.username}`}
          </p>
          {content.bio && (
            <div className={styles.muted}>
              <OwnWords>{content.bio}</OwnWords>
            </div>
          )}
        </>
      )
    case 'publication':
      return content.caption ? <p>{content.caption}</p> : <p className={styles.muted}>{t.noCaption}</p>
    case 'comment':
      return (
        <>
          <p className={styles.muted}>{t.underPost(content.postCaption || t.underNoCaption)}</p>
          <div className={styles.strong}>
            <OwnWords>{content.text}</OwnWords>
          </div>
        </>
      )
    case 'title':
      return <p>{t.title(content.title)}</p>
    case 'text':
      return <p>{content.text}</p>
    case 'message':
      // The context comes first in its given order and the reported line is last, the one marked
      // as strong. The domain keeps them apart, so the reported line need not be searched for.
      return (
        <>
          {content.context.map((line, i) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: what was said then does not change
            <Line key={i} line={line} />
          ))}
          <Line line={content.message} isReported />
        </>
      )
  }
}

function Line({ line, isReported }: { line: ConversationLine; isReported?: boolean }) {
  const l10n = useLocalizations()
  const t = useTexts(contentTexts)
  // Words for lines without text. The keys are plain strings, so a kind that is not listed gives
  // undefined at run time and the line falls back to the word for deleted.
  const kinds: Readonly<Record<string, string>> = {
    MEDIA: t.attachment,
    POST_SHARE: t.post,
    LIVE_SHARE: reportTargetLabel(l10n, 'liveStream'),
    CALL: t.call,
  }
  // Text wins over the kind: a MEDIA line with a caption shows the caption, and one with empty
  // text shows the word for an attachment.
  return (
    <div className={isReported ? styles.strong : styles.muted}>
      <span className={styles.muted}>{line.fromReportedSender ? t.author : t.other}</span>
      {line.text ? <OwnWords>{line.text}</OwnWords> : (kinds[line.kind] ?? t.deleted)}
    </div>
  )
}

/** In pixels. */
const mostHigh = 420

function MediaPreview({ media }: { media: Media }) {
  const t = useTexts(contentTexts)
  // Audio leaves before the size is read, since it has no shape to reserve.
  if (media.kind === 'audio') return <VoiceNote note={media} />
  const { width, height } = media
  // Sizes that are not above zero count as a square, which avoids a division by zero.
  const shape = width > 0 && height > 0 ? width / height : 1
  // The height is capped through the width, because the ratio ties them together. At 1600 by 800
  // the shape is 2, so the width stops at 840 pixels and the height at 420; at 800 by 1600 it is
  // 0.5, so the width stops at 210 and the height again at 420.
  return (
    <div className={styles.media} style={{ aspectRatio: shape, maxWidth: mostHigh * shape }}>
      {media.kind === 'video' ? (
        <InlineVideo video={media} alt={t.video} />
      ) : (
        <MediaImage media={media} alt={t.photo} isZoomable />
      )}
    </div>
  )
}
