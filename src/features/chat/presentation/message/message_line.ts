/*
 * Turns a message into one line of text and holds the names of the GIFs. `messageLine` chooses the
 * wording by state, kind and whether `myId` is the sender; what is left goes through
 * `contentLine`, with a prefix for one's own. Deletion is tested first, so no content of a deleted
 * message shows through.
 */
import { apart } from '@/core/l10n/apart'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { callRecordTitle } from '@/features/calls/domain/call_record'
import type { ChatMessage } from '../../domain/chat_message'

/** One line that stands for a whole message. */
export function messageLine(l10n: AppLocalizations, message: ChatMessage, myId: string | undefined): string {
  const t = l10n.of(lineTexts)
  const { kind, record, text, senderId } = message
  const isMine = senderId === myId
  if (message.deletedAt) return t.deleted
  if (record) return callRecordTitle(l10n, record, record.callerId === myId)
  if (kind === 'liveShare') return isMine ? t.myLive : t.live
  // A story reply may come without words; `apart` then gets an empty string.
  if (kind === 'storyReply') return `${isMine ? t.myStoryAnswer : t.storyAnswer}: ${apart(text ?? '')}`
  if (kind === 'postShare') return isMine ? t.myPost : t.post
  const content = contentLine(l10n, message)
  return isMine ? t.mine(apart(content)) : content
}

/**
 * A photo or a GIF hides the text beside it: the accordion gives "GIF: Accordion" in English. The
 * attachment word is used only when text is missing, as `??` lets an empty string through.
 */
function contentLine(l10n: AppLocalizations, { photo, gif, text }: ChatMessage): string {
  const t = l10n.of(lineTexts)
  if (photo) return t.photo
  if (gif) return `GIF: ${l10n.of(gifTexts)[gif]}`
  return text ?? t.attachment
}

/**
 * The keys are the values of `ChatGif`, by which the names are looked up.
 */
export const gifTexts = texts({
  en: { accordion: 'Accordion', trumpetFestival: 'Brass music festival' },
  ru: { accordion: 'Аккордеон', trumpetFestival: 'Фестиваль духовой музыки' },
})

export const lineTexts = texts({
  en: {
    deleted: 'Message deleted',
    live: 'Live stream',
    myLive: 'You shared a live stream',
    post: 'Post',
    myPost: 'You: Post',
    storyAnswer: 'Answered your story',
    myStoryAnswer: 'You answered a story',
    photo: 'Photo',
    attachment: 'Attachment',
    mine: (text: string) => `You: ${text}`,
  },
  ru: {
    deleted: 'Сообщение удалено',
    live: 'Эфир',
    myLive: 'Вы поделились эфиром',
    post: 'Публикация',
    myPost: 'Вы: публикация',
    storyAnswer: 'Ответ на вашу историю',
    myStoryAnswer: 'Вы ответили на историю',
    photo: 'Фото',
    attachment: 'Вложение',
    mine: text => `Вы: ${text}`,
  },
})
