/*
 * Lists the screens for conversations, their photos and the sheets that send a post or a stream as
 * a message. Each one is imported only when it is needed, and over names the location that lies
 * beneath it.
 */
import { screen } from '@/app/widgets/screen/screen'
import { shareStreamLocation, streamLocation } from '@/features/live/live_locations'
import { postLocation, sharePostLocation } from '@/features/posts/posts_locations'
import type { Route } from '@/platform/navigation/page'
import { chatLocation, chatPhotoLocation, chatsLocation } from './chat_locations'

/**
 * Both sharing routes load the same sheet, and more tells it what is being shared. Their locations
 * belong to posts and streams, so they lie over those and not over a chat.
 */
export const chatRoutes: readonly Route[] = [
  screen(chatsLocation, () => import('./presentation/list/chats_screen'), {
    title: { en: 'Messages', ru: 'Сообщения' },
  }),
  screen(chatLocation, () => import('./presentation/conversation/chat_screen'), { over: chatsLocation }),
  screen(chatPhotoLocation, () => import('./presentation/conversation/chat_photo_screen'), {
    kind: 'fullscreen',
    title: { en: 'Photo', ru: 'Фотография' },
    over: chatLocation,
  }),
  screen(sharePostLocation, () => import('./presentation/sharing/share_sheet'), {
    kind: 'sheet',
    title: { en: 'Send as a message', ru: 'Отправить в личные сообщения' },
    over: postLocation,
    isInner: true,
    more: { kind: 'post' },
  }),
  screen(shareStreamLocation, () => import('./presentation/sharing/share_sheet'), {
    kind: 'sheet',
    title: { en: 'Share stream', ru: 'Поделиться эфиром' },
    over: streamLocation,
    isInner: true,
    more: { kind: 'stream' },
  }),
]
