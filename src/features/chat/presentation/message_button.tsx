/*
 * A button that gets the id of the direct conversation with a member and then opens it. The id has
 * to be awaited, so a press shows the button as busy, waits, and navigates only if this page is
 * still on top.
 */
import { MessageCircle } from 'lucide-react'
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import { chatLocation } from '../chat_locations'
import { chatActionsProvider } from './conversation/chat_actions'

const buttonTexts = texts({ en: { message: 'Message' }, ru: { message: 'Написать' } })

/** Leads to the conversation with a member. */
export function MessageButton({ userId }: { userId: string }) {
  const t = useTexts(buttonTexts)
  const { nav, page } = usePage()
  const actions = useWatch(chatActionsProvider)
  const [isBusy, setIsBusy] = useState(false)
  const open = async () => {
    // Undone in `finally`, so the button is freed when the request fails and also when the member
    // has moved on and nothing is opened.
    setIsBusy(true)
    try {
      const id = await actions.directConversationId(userId)
      // Whoever has left meanwhile wants something else.
      if (nav.top === page) void nav.push(chatLocation(id))
    } finally {
      setIsBusy(false)
    }
  }
  return (
    <Button compact kind="outlined" icon={<MessageCircle aria-hidden="true" />} busy={isBusy} onClick={open}>
      {t.message}
    </Button>
  )
}
