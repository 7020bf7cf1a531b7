/*
 * A button without state of its own: a press hands the opposite of `isChatShown` to `showChat`,
 * and the look changes when the parent passes the new value. The icon shows the present state, the
 * label what a press does.
 */
import { MessageCircle, MessageCircleOff } from 'lucide-react'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'

const toggleTexts = texts({
  en: { hide: 'Hide chat', show: 'Show chat' },
  ru: { hide: 'Скрыть чат', show: 'Показать чат' },
})

interface LiveChatToggleProps {
  isChatShown: boolean
  showChat: (isShown: boolean) => void
}

export function LiveChatToggle({ isChatShown, showChat }: LiveChatToggleProps) {
  const t = useTexts(toggleTexts)
  return (
    <IconButton
      icon={isChatShown ? MessageCircle : MessageCircleOff}
      label={isChatShown ? t.hide : t.show}
      onClick={() => showChat(!isChatShown)}
    />
  )
}
