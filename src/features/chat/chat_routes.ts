import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { chatLocation, chatPhotoLocation, chatsLocation } from './chat_locations'

export const chatRoutes: readonly Route[] = [
  screen(chatsLocation, () => import('./presentation/chats_screen'), {
    title: { en: 'Messages', ru: 'Сообщения' },
  }),
  screen(chatLocation, () => import('./presentation/chat_screen'), { over: chatsLocation }),
  screen(chatPhotoLocation, () => import('./presentation/chat_photo_screen'), {
    kind: 'fullscreen',
    title: { en: 'Photo', ru: 'Фотография' },
    over: chatLocation,
  }),
]
