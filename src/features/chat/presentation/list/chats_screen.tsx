/*
 * Shows the member's conversations as a paged list, below a bar with a button that leads to the
 * calls. `chatsProvider` gives both the state and the operations that `PagedView` works with; the
 * screen itself adds how a row, the loading and the empty list look. The member's id and the cap
 * for unread counts are watched once here and handed down to the tiles.
 */
import { Phone } from 'lucide-react'
import { useCallback } from 'react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { PagedView } from '@/app/widgets/paged/paged_view'
import { SkeletonRows } from '@/app/widgets/skeleton/skeleton'
import { EmptyHint } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { sessionUserIdProvider } from '@/core/auth/session'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { callsLocation } from '@/features/calls/calls_locations'
import { useOperations, useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { chatLimitsProvider } from '../../domain/chat_limits'
import type { Conversation } from '../../domain/conversation'
import { chatsProvider } from './chats'
import { ConversationTile } from './conversation_tile'

const chatsTexts = texts({
  en: {
    calls: 'Calls',
    empty: 'No chats yet.\nOpen someone\'s profile and tap "Message".',
  },
  ru: {
    calls: 'Звонки',
    empty: 'Пока нет переписок.\nОткройте профиль человека и нажмите «Написать».',
  },
})

export default function ChatsScreen() {
  const t = useTexts(chatsTexts)
  const { nav } = usePage()
  const myId = useWatch(sessionUserIdProvider)
  // May be undefined, and then the badges count without a cap: the list does not wait for the
  // limits.
  const unreadCap = useWatch(chatLimitsProvider.ifReadable)?.unreadCap
  // Stays the same function until the id or the cap changes, so other renders of the screen do not
  // hand a new one to the list.
  const row = useCallback(
    (conversation: Conversation) => (
      <ConversationTile conversation={conversation} myId={myId} unreadCap={unreadCap} />
    ),
    [myId, unreadCap],
  )
  return (
    <>
      <TopBar>
        <IconButton icon={Phone} label={t.calls} onClick={() => void nav.push(callsLocation())} />
      </TopBar>
      <PagedView
        state={useWatch(chatsProvider)}
        controller={useOperations(chatsProvider)}
        row={row}
        loading={<SkeletonRows count={7} face={48} />}
        empty={<EmptyHint text={t.empty} />}
      />
    </>
  )
}
