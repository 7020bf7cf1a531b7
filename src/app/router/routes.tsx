import { authRoutes } from '@/features/auth/auth_routes'
import { callsRoutes } from '@/features/calls/calls_routes'
import { chatRoutes } from '@/features/chat/chat_routes'
import { giftsRoutes } from '@/features/gifts/gifts_routes'
import { homeTab } from '@/features/home/home_routes'
import { invitesRoutes } from '@/features/invites/invites_routes'
import { liveRoutes, liveTab } from '@/features/live/live_routes'
import { moderationRoutes } from '@/features/moderation/moderation_routes'
import { notificationsRoutes } from '@/features/notifications/notifications_routes'
import { peopleRoutes } from '@/features/people/people_routes'
import { postsRoutes, reelsTab } from '@/features/posts/posts_routes'
import { myProfileTab, profileRoutes } from '@/features/profile/profile_routes'
import { searchTab } from '@/features/search/search_routes'
import { settingsRoutes } from '@/features/settings/settings_routes'
import { staffRoutes } from '@/features/staff/staff_routes'
import { storiesRoutes } from '@/features/stories/stories_routes'
import { walletRoutes } from '@/features/wallet/wallet_routes'
import type { Route } from '@/platform/navigation/page'
import { Splash } from '../frame/splash'
import { AppShell } from '../shell/app_shell'

/** Every location of the app. Each feature brings its own; their order means nothing. */
export const routes: readonly Route[] = [
  { path: '/splash', build: () => <Splash /> },
  { path: '', build: () => <AppShell />, tabs: [homeTab, searchTab, reelsTab, liveTab, myProfileTab] },
  ...authRoutes,
  ...callsRoutes,
  ...chatRoutes,
  ...giftsRoutes,
  ...invitesRoutes,
  ...liveRoutes,
  ...moderationRoutes,
  ...notificationsRoutes,
  ...peopleRoutes,
  ...postsRoutes,
  ...profileRoutes,
  ...settingsRoutes,
  ...staffRoutes,
  ...storiesRoutes,
  ...walletRoutes,
]
