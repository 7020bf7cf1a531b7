import { lazy } from 'react'
import type { Texts } from '@/core/l10n/texts'
import { WelcomeScreen } from '@/features/auth/presentation/welcome_screen'
import { type Route, route } from '@/platform/navigation/page'
import { Splash } from '../frame/splash'
import { AppShell } from '../shell/app_shell'
import { PlainScreen } from './plain_screen'

const AddPhotoScreen = lazy(() => import('@/features/profile/presentation/add_photo_screen'))
const BlockedScreen = lazy(() => import('@/features/people/presentation/blocked_screen'))
const CodeScreen = lazy(() => import('@/features/auth/presentation/code_screen'))
const ConnectionsScreen = lazy(() => import('@/features/people/presentation/connections_screen'))
const EmailScreen = lazy(() => import('@/features/auth/presentation/email_screen'))
const HomeScreen = lazy(() => import('@/features/home/presentation/home_screen'))
const InvitationScreen = lazy(() => import('@/features/invites/presentation/invitation_screen'))
const InviteCodeScreen = lazy(() => import('@/features/invites/presentation/invite_code_screen'))
const LanguageScreen = lazy(() => import('@/features/settings/presentation/language_screen'))
const LicencesScreen = lazy(() => import('@/features/settings/presentation/licences_screen'))
const MyProfileScreen = lazy(() => import('@/features/profile/presentation/my_profile_screen'))
const NotificationsScreen = lazy(() => import('@/features/notifications/presentation/notifications_screen'))
const ProfilePhotoScreen = lazy(() => import('@/features/profile/presentation/profile_photo_screen'))
const ProfileScreen = lazy(() => import('@/features/profile/presentation/profile_screen'))
const RegisterScreen = lazy(() => import('@/features/auth/presentation/register_screen'))
const RequestsScreen = lazy(() => import('@/features/people/presentation/requests_screen'))
const ScanInviteScreen = lazy(() => import('@/features/invites/presentation/scan_invite_screen'))
const SettingsScreen = lazy(() => import('@/features/settings/presentation/settings_screen'))

/** Every location of the app, in matching order: "/posts/new" stands before "/posts/:id". */
export const routes: readonly Route[] = [
  route('/splash', () => <Splash />),
  route('/login', () => <WelcomeScreen />, {
    over: [
      route('scan', () => <ScanInviteScreen />),
      route('invite', () => <InviteCodeScreen />),
      route('invitation/:code', ({ code }) => <InvitationScreen code={code} />),
      route('email', () => <EmailScreen />),
      route('code', () => <CodeScreen />),
      route('register', () => <RegisterScreen />),
    ],
  }),
  route('/notifications', () => <NotificationsScreen />),
  route('/hashtags/:tag', plain('Hashtag', 'Хештег')),
  route('/signup/photo', () => <AddPhotoScreen />),
  route('', () => <AppShell />, {
    tabs: [
      route('/', () => <HomeScreen />),
      route('/search', plain('Search', 'Поиск')),
      route('/reels', plain('Reels', 'Ролики')),
      route('/live', plain('LIVE', 'LIVE')),
      route('/me', () => <MyProfileScreen />),
    ],
  }),
  route('/me/qr', plain('My QR code', 'Мой QR-код')),
  route('/me/qr/scan', plain('Scan a QR code', 'Сканировать QR-код')),
  route('/users/:ref/photo', ({ ref }) => <ProfilePhotoScreen reference={ref} />),
  route('/users/:ref', ({ ref }) => <ProfileScreen reference={ref} />),
  route('/users/:id/followers', ({ id }) => <ConnectionsScreen userId={id} kind="followers" />),
  route('/users/:id/following', ({ id }) => <ConnectionsScreen userId={id} kind="following" />),
  route('/requests', () => <RequestsScreen />),
  route('/tavo-plus', plain('Tavo+', 'Tavo+')),
  route('/me/wallet', plain('Wallet', 'Кошелёк')),
  route('/me/edit', plain('Edit profile', 'Редактирование профиля')),
  route('/settings', () => <SettingsScreen />),
  route('/settings/notifications', plain('Notifications', 'Уведомления')),
  route('/settings/language', () => <LanguageScreen />),
  route('/settings/licences', () => <LicencesScreen />),
  route('/blocked', () => <BlockedScreen />),
  route('/invites', plain('Invitations', 'Приглашения')),
  route('/chats', plain('Messages', 'Сообщения')),
  route('/calls', plain('Calls', 'Звонки')),
  route('/staff', plain('Moderation', 'Модерация')),
  route('/staff/cases/:id', plain('Case', 'Обращение')),
  route('/staff/users/:id', plain('Member', 'Участник')),
  route('/call', plain('Call', 'Звонок'), { kind: 'fullscreen' }),
  route('/users/:userId/gifts', plain('Gifts', 'Подарки')),
  route('/me/saved', plain('Saved', 'Сохранённое')),
  route('/posts/new', plain('New post', 'Новая публикация'), { kind: 'fullscreen' }),
  route('/live/:id/share', plain('Share', 'Поделиться')),
  route('/posts/:id/share', plain('Share', 'Поделиться')),
  route('/posts/:id/edit', plain('Edit post', 'Редактирование публикации'), { kind: 'fullscreen' }),
  route('/comments/:id/likes', plain('Likes', 'Отметки «Нравится»')),
  route('/posts/:id/likes', plain('Likes', 'Отметки «Нравится»')),
  route('/users/:userId/posts/:postId', plain('Posts', 'Публикации')),
  route('/posts/:id', plain('Post', 'Публикация')),
  route('/posts/:id/comments', plain('Comments', 'Комментарии')),
  route('/live/new', plain('New stream', 'Новый эфир'), { kind: 'fullscreen' }),
  route('/live/:id', plain('Live stream', 'Эфир'), { kind: 'fullscreen' }),
  route('/stories/new', plain('New story', 'Новая история'), { kind: 'fullscreen' }),
  route('/stories/:authorId', plain('Stories', 'Истории'), { kind: 'fade' }),
  route('/users/:ownerId/highlights/:id', plain('Highlight', 'Актуальное'), { kind: 'fade' }),
  route('/chats/:id', plain('Conversation', 'Переписка')),
]

function plain(en: string, ru: string) {
  const title: Texts<string> = { en, ru }
  return () => <PlainScreen title={title} />
}
