import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useLocalizations } from '@/core/l10n/react'
import { isMissedCall } from '@/features/calls/domain/call_record'
import { useWatch } from '@/platform/container/react'
import type { ChatMessage } from '../../domain/chat_message'
import { bubbleTexts } from '../message/message_bubble'
import { messageLine } from '../message/message_line'

interface ChatNewsProps {
  rows: readonly ChatMessage[]
  peerName: string
}

const wasAnswered = ({ record }: ChatMessage) => record !== undefined && !isMissedCall(record, false)

/** Tells those who listen to the screen of a new message, and of one that was not sent. */
export function ChatNews({ rows, peerName }: ChatNewsProps) {
  const l10n = useLocalizations()
  const myId = useWatch(sessionUserIdProvider)
  const newest = rows.at(-1)
  const failures = rows.filter(({ status }) => status === 'failed').length
  const known = useRef({ newest, failures })
  const [news, setNews] = useState({ id: '', text: '' })
  const tell = useEffectEvent(() => {
    const before = known.current
    known.current = { newest, failures }
    if (failures > before.failures) setNews({ id: `${failures} failed`, text: l10n.of(bubbleTexts).failed })
    // A call that was answered has been heard. After the newest message was deleted, an older one comes last: no news.
    else if (
      newest &&
      newest.senderId !== myId &&
      !wasAnswered(newest) &&
      !(newest.createdAt <= (before.newest?.createdAt ?? 0))
    )
      setNews({ id: newest.id, text: `${peerName}: ${messageLine(l10n, newest, myId)}` })
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: these are the news
  useEffect(() => tell(), [newest?.id, failures])
  return (
    <Spoken isNews>
      {/* The same words again are news, too. */}
      <span key={news.id}>{news.text}</span>
    </Spoken>
  )
}
