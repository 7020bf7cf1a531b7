import { useEffect } from 'react'
import { sessionUserIdProvider } from '@/core/auth/session'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { useOperations, useWatch } from '@/platform/container/react'
import { useLife } from '@/platform/navigation/use_page'
import { chatSignalsProvider } from './chat_signals'
import type { Timeline } from './use_timeline'

/** Marks as read what the member has before their eyes: nothing behind another page, or in a hidden window. */
export function useReading(conversationId: string, { rows, isWhole }: Timeline) {
  const signals = useOperations(chatSignalsProvider(conversationId))
  const myId = useWatch(sessionUserIdProvider)
  const isInFront = useWatch(appForegroundProvider)
  const { isCurrent } = useLife()
  const newest = rows?.findLast(({ senderId }) => senderId !== myId)?.id
  const canSee = isCurrent && isInFront && isWhole
  useEffect(
    () => (canSee && newest !== undefined ? signals.look(newest) : undefined),
    [canSee, newest, signals],
  )
}
