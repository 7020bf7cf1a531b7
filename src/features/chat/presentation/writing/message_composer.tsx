/*
 * Draws the row in which a member writes, with the bars above it for an edited or answered
 * message. The outer component gathers subscription, limit and photo picker; the view works from
 * its props alone. Text lives in the draft, not here: typing and emoji both end in `draft.write`,
 * and the new text comes back as the field's value. GIFs and photos skip the text and go out as
 * soon as they are chosen, provided the field is still on the page.
 */
import { Check, FaceSlightlySmiling, Image, Pencil, Send } from 'lucide-react'
import type { MouseEvent, ReactNode } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useEmojiPicker } from '@/app/widgets/emoji/use_emoji_picker'
import { LetterCount } from '@/app/widgets/fields/letter_count'
import { WritingArea } from '@/app/widgets/fields/writing_area'
import { CloseIcon } from '@/core/icons/action_icons'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { isLonger } from '@/core/letters'
import { hasActiveTavoPlusProvider } from '@/features/subscriptions/presentation/tavo_plus'
import { useWatch } from '@/platform/container/react'
import type { ChatGif } from '../../domain/chat_gif'
import { chatLimitsProvider } from '../../domain/chat_limits'
import { GifGrid } from './gif_grid'
import styles from './message_composer.module.css'
import type { Draft } from './use_draft'
import { usePhotoChoice } from './use_photo_choice'

const composerTexts = texts({
  en: {
    hint: 'Message…',
    emoji: 'Emoji',
    gifs: 'GIFs',
    photo: 'Send a photo from gallery',
    send: 'Send',
    answering: 'Reply to message',
    stopAnswering: 'Cancel reply',
    editing: 'Editing',
    stopEditing: 'Cancel editing',
  },
  ru: {
    hint: 'Написать сообщение…',
    emoji: 'Смайлики',
    gifs: 'Гифки',
    photo: 'Отправить фото из галереи',
    send: 'Отправить',
    answering: 'Ответ на сообщение',
    stopAnswering: 'Отменить ответ',
    editing: 'Редактирование',
    stopEditing: 'Отменить редактирование',
  },
})

interface MessageComposerProps {
  draft: Draft
  /** What the draft answers. */
  quote: ReactNode
}

/**
 * `usePhotoChoice` is a hook although it is called among the props, so it must run on every render
 * and can't be moved behind a condition.
 */
export function MessageComposer({ draft, quote }: MessageComposerProps) {
  const hasTavoPlus = useWatch(hasActiveTavoPlusProvider)
  const { messageMax } = useWatch(chatLimitsProvider)
  return (
    <MessageComposerView
      draft={draft}
      quote={quote}
      canSendGifs={hasTavoPlus}
      choosePhoto={usePhotoChoice()}
      longest={messageMax}
    />
  )
}

interface MessageComposerViewProps extends MessageComposerProps {
  /**
   * Decides only whether the emoji picker offers GIFs; the photo button is shown either way, as
   * `choosePhoto` deals with members who lack the subscription.
   */
  canSendGifs: boolean
  choosePhoto: () => Promise<Blob | undefined>
  /** In letters as people count them: an emoji is one. */
  longest: number
}

export function MessageComposerView({
  draft,
  quote,
  canSendGifs,
  choosePhoto,
  longest,
}: MessageComposerViewProps) {
  const t = useTexts(composerTexts)
  const pickEmoji = useEmojiPicker()
  const { text, editing, field } = draft
  // Null for two reasons: the text is too long, or the draft has nothing to send. Either one
  // disables the button and takes away its click handler.
  const send = isLonger(text, longest) ? null : draft.send

  /** False once the chat was closed to the member: they may still be choosing something for it. */
  const isOpen = () => field.current !== null
  // Replaces the selection, or inserts at the cursor if nothing is selected. With "Hi you" and
  // "you" selected (3 to 6), 🙂 gives "Hi 🙂" and the cursor lands at 5, since this emoji takes two
  // units of the string. A result over the limit is dropped whole, before the field is touched.
  const insert = (emoji: string) => {
    if (!field.current) return
    const { value, selectionStart, selectionEnd } = field.current
    const next = value.slice(0, selectionStart) + emoji + value.slice(selectionEnd)
    if (isLonger(next, longest)) return
    // Put in by the field itself, so that the cursor stands behind it.
    field.current.setRangeText(emoji, selectionStart, selectionEnd, 'end')
    // `setRangeText` fires no input event, so the draft has to be told. It gets the very string
    // the field now holds, and so the next render leaves the cursor alone.
    draft.write(next)
  }
  // Focus moves before sending, because sending can empty the text and so disable the button.
  const sendByButton = ({ currentTarget }: MouseEvent<HTMLElement>) => {
    // Who came there by key would stay on a button that can't be pressed any more.
    if (currentTarget.matches(':focus')) field.current?.focus()
    return send?.()
  }
  const openEmoji = async () => {
    const gifs = (close: (gif: ChatGif) => void) => ({ label: t.gifs, content: <GifGrid choose={close} /> })
    // Emoji arrive through `insert`, a GIF as the awaited result. None are offered while editing,
    // since a correction carries text only.
    const gif = await pickEmoji(insert, canSendGifs && !editing ? gifs : undefined)
    if (gif && isOpen()) await draft.sendGif(gif)
  }
  const sendPhoto = async () => {
    // Undefined when no photo came of it, for instance when the member was shown the subscription
    // dialog instead. The wait can be long, hence the second look at the field afterwards.
    const photo = await choosePhoto()
    if (photo && isOpen()) await draft.sendPhoto(photo)
  }

  return (
    <div className={styles.composer}>
      {editing && (
        <div className={styles.editing}>
          <Pencil size={16} aria-hidden="true" />
          {t.editing}
          <IconButton icon={CloseIcon} label={t.stopEditing} size={18} onClick={draft.stopEditing} />
        </div>
      )}
      {quote && (
        <div className={styles.answered}>
          <div>
            <p>{t.answering}</p>
            {quote}
          </div>
          <IconButton icon={CloseIcon} label={t.stopAnswering} size={18} onClick={draft.stopAnswering} />
        </div>
      )}
      <div className={styles.line}>
        <IconButton icon={FaceSlightlySmiling} label={t.emoji} onClick={openEmoji} />
        {!editing && <IconButton icon={Image} label={t.photo} onClick={sendPhoto} />}
        <WritingArea
          ref={field}
          className={styles.field}
          aria-label={t.hint}
          placeholder={t.hint}
          autoCapitalize="sentences"
          value={text}
          onChanged={draft.write}
          maxLength={longest}
        />
        <LetterCount text={text} longest={longest} />
        <IconButton
          icon={editing ? Check : Send}
          label={t.send}
          disabled={!send}
          // The field keeps the focus, and the phone its keyboard.
          onPointerDown={event => event.preventDefault()}
          onClick={send ? sendByButton : undefined}
        />
      </div>
    </div>
  )
}
