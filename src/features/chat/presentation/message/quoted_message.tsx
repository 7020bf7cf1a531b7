/*
 * Shows the message that another one answers, as a button that leads to it. `QuotedMessage`
 * watches it by id and draws a spinner or an error until it is known; `KnownMessage` then adds the
 * post it may pass on, and `QuotedMessageView` lays out picture, title and words. The view gets
 * message and post as props and watches neither.
 */
import { RotateCw } from 'lucide-react'
import { useState } from 'react'
import { Spinner } from '@/app/widgets/button/button'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useHandler } from '@/core/errors/react'
import { userFacingMessage } from '@/core/errors/user_facing_error'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { isMissing } from '@/core/network/api_exception'
import { MediaImage } from '@/features/media/presentation/media_image'
import type { Post } from '@/features/posts/domain/post'
import { postProvider } from '@/features/posts/presentation/post_provider'
import { useScope, useWatch } from '@/platform/container/react'
import type { ChatMessage } from '../../domain/chat_message'
import { gifTexts } from './message_line'
import styles from './quoted_message.module.css'
import { distantMessageProvider, singleMessageProvider } from './single_message'

const quoteTexts = texts({
  en: {
    photo: 'Photo',
    gif: 'GIF',
    liveShare: 'Live stream',
    postShare: 'Post',
    storyReply: 'Story reply',
    deleted: 'Message deleted',
    other: 'Reply to message',
    retry: 'Retry',
  },
  ru: {
    photo: 'Фото',
    gif: 'GIF',
    liveShare: 'Эфир',
    postShare: 'Публикация',
    storyReply: 'Ответ на историю',
    deleted: 'Сообщение удалено',
    other: 'Ответ на сообщение',
    retry: 'Повторить',
  },
})

interface QuotedMessageProps {
  conversationId: string
  id: string
  /** Leads to the quoted message. */
  show: (message: ChatMessage) => unknown
}

/** What a message answers, as it is now, also when it lies far above. */
export function QuotedMessage({ conversationId, id, show }: QuotedMessageProps) {
  const l10n = useLocalizations()
  const t = l10n.of(quoteTexts)
  const scope = useScope()
  const { value: message, error, busy } = useWatch(singleMessageProvider({ conversationId, id }))
  // The value is tested before `busy` and the error, so a message that is known stays in view even
  // if either comes with it.
  if (message) return <KnownMessage message={message} show={() => show(message)} />
  if (busy)
    // As high as a line of words: most quotes then push nothing away when they come.
    return (
      <div className={styles.quote}>
        <span className={styles.wait}>
          <Spinner size={16} stroke={2} />
        </span>
      </div>
    )
  // `singleMessageProvider` loads nothing itself: it takes the message from the loaded history or
  // passes on what `distantMessageProvider` has. So the latter is the one to refresh. Where
  // `isMissing` holds for the error, the button is left out.
  const retry = () => scope.read(distantMessageProvider({ conversationId, id }).controller).refreshQuietly()
  return (
    <div className={styles.failure}>
      <p>{userFacingMessage(l10n, error)}</p>
      {!isMissing(error) && <IconButton icon={RotateCw} size={18} label={t.retry} onClick={retry} />}
    </div>
  )
}

/**
 * Stands apart from `QuotedMessage` because a hook can't follow an early return: here the message,
 * and so its `postId`, is known before the post is watched.
 */
function KnownMessage({ message, show }: { message: ChatMessage; show: () => unknown }) {
  // Hooks can't be skipped, so this runs for messages without a post too.
  const post = useWatch(postProvider(message.postId ?? ''))
  return <QuotedMessageView message={message} post={post} show={show} />
}

interface QuotedMessageViewProps {
  message: ChatMessage
  /** The post that the message passes on. */
  post: Post | undefined
  show: () => unknown
}

export function QuotedMessageView({ message, post, show }: QuotedMessageViewProps) {
  const l10n = useLocalizations()
  const t = useTexts(quoteTexts)
  const { deletedAt, photo, gif, kind, story } = message
  // A photo or a GIF gives the title before the kind does. Plain text and calls get none, and
  // leaving them out narrows `kind` to the keys that `quoteTexts` has.
  const title = photo ? t.photo : gif ? t.gif : kind !== 'text' && kind !== 'call' && t[kind]
  // The message's own photo comes first, then the first picture of the post, then the story's.
  // After deletion neither picture nor title is drawn, only the words.
  const picture = photo ?? post?.media[0] ?? story?.media
  const body = wordsOf(l10n, message, post)
  // What lies far above has to be loaded first.
  const [isOnTheWay, setIsOnTheWay] = useState(false)
  // The reset stands in `finally`, so the spinner also goes when `show` fails; the error still
  // travels on to `useHandler`.
  const open = useHandler(async () => {
    setIsOnTheWay(true)
    try {
      await show()
    } finally {
      setIsOnTheWay(false)
    }
  })
  return (
    <button type="button" className={styles.quote} onClick={open}>
      {picture && !deletedAt && (
        <span className={styles.picture}>
          <MediaImage media={picture} alt="" isSmall={picture.thumbnailUrl !== undefined} />
        </span>
      )}
      <span className={styles.words}>
        {title && !deletedAt && <b>{title}</b>}
        {body && <span>{body}</span>}
      </span>
      {isOnTheWay && <Spinner size={16} stroke={2} />}
    </button>
  )
}

/**
 * Undefined means no line of words, as for a photo, whose title says enough. A shared post without
 * text borrows the post's caption, which is absent until the post is there. An empty text passes
 * `??` unchanged, and the view then leaves the line out because it tests `body` for truth.
 */
function wordsOf(l10n: AppLocalizations, message: ChatMessage, post: Post | undefined): string | undefined {
  const t = l10n.of(quoteTexts)
  const { deletedAt, photo, gif, kind, text } = message
  if (deletedAt) return t.deleted
  if (photo) return undefined
  if (gif) return l10n.of(gifTexts)[gif]
  if (kind === 'postShare') return text ?? post?.caption
  if (kind === 'liveShare' || kind === 'storyReply') return text
  return text ?? t.other
}
