import { plannedScreen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { chatLocation, chatsLocation } from './chat_locations'

export const chatRoutes: readonly Route[] = [
  plannedScreen(chatsLocation, 'Messages', 'Сообщения'),
  plannedScreen(chatLocation, 'Conversation', 'Переписка'),
]
