import { SendHorizontal, X } from 'lucide-react'
import { type MouseEvent, type Ref, useImperativeHandle, useRef } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { isLonger } from '@/core/letters'
import styles from './comment_box.module.css'
import { LetterCount } from './letter_count'
import { WritingArea } from './writing_area'

const boxTexts = texts({
  en: {
    hint: 'Add a comment…',
    send: 'Send',
    replyingTo: (name: string) => `Replying to ${name}`,
    cancelReply: 'Cancel reply',
  },
  ru: {
    hint: 'Добавить комментарий…',
    send: 'Отправить',
    replyingTo: name => `Ответ ${name}`,
    cancelReply: 'Не отвечать',
  },
})

interface CommentBoxProps {
  /** The text in the empty field. */
  hint?: string
  value: string
  onChanged: (text: string) => void
  maxLength: number
  /** Shows how many letters there are. */
  counts?: boolean
  /** Whom the comment answers. */
  replyTo?: string | undefined
  onCancelReply?: () => void
  /** Null while there is nothing to send. */
  onSend: (() => unknown) | null
  ref: Ref<HTMLTextAreaElement>
}

/** Where comments are written: below their list, above the keyboard. */
export function CommentBox(props: CommentBoxProps) {
  const t = useTexts(boxTexts)
  const { hint = t.hint, value, onChanged, maxLength, counts, replyTo, onCancelReply, onSend, ref } = props
  const send = isLonger(value, maxLength) ? null : onSend
  const field = useRef<HTMLTextAreaElement>(null)
  useImperativeHandle(ref, () => field.current!, [])
  const sendByButton = ({ currentTarget }: MouseEvent<HTMLElement>) => {
    // Who came there by key would stay on a button that can't be pressed any more. A finger closes the keyboard.
    if (currentTarget.matches(':focus-visible')) field.current!.focus()
    return send?.()
  }
  return (
    <div className={styles.bar}>
      {replyTo && (
        <div className={styles.target}>
          <p>{t.replyingTo(replyTo)}</p>
          <IconButton icon={X} size={18} label={t.cancelReply} onClick={onCancelReply} />
        </div>
      )}
      <div className={styles.line}>
        <WritingArea
          ref={field}
          rows={2}
          aria-label={hint}
          placeholder={hint}
          autoCapitalize="sentences"
          value={value}
          onChanged={onChanged}
          maxLength={maxLength}
        />
        <LetterCount text={value} longest={maxLength} always={counts} />
        <IconButton
          icon={SendHorizontal}
          label={t.send}
          disabled={!send}
          onClick={send ? sendByButton : undefined}
        />
      </div>
    </div>
  )
}
