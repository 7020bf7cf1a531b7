import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { UserNameSpan } from '@/features/people/presentation/user_name'

const senderTexts = texts({
  en: { sentBy: 'Sent by', someone: 'someone' },
  ru: { sentBy: 'Отправитель:', someone: 'Пользователь' },
})

interface SentByProps {
  /** Absent when the sender doesn't want to be known. */
  sender: UserSummary | undefined
  /** The name opens their profile. */
  isLink?: boolean
}

export function SentBy({ sender, isLink = false }: SentByProps) {
  const t = useTexts(senderTexts)
  return (
    <>
      {t.sentBy} {sender ? <UserNameSpan user={sender} isLink={isLink} /> : t.someone}
    </>
  )
}
