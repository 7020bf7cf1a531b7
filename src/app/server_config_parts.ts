import type { ConfigPart } from '@/core/config/config_part'
import { updateSourcesProvider } from '@/features/app_update/domain/update_sources'
import { inviteLimitsProvider } from '@/features/auth/domain/invite_limits'
import { loginLimitsProvider } from '@/features/auth/domain/login_limits'
import { callLimitsProvider } from '@/features/calls/domain/call_limits'
import { chatLimitsProvider } from '@/features/chat/domain/chat_limits'
import { cityLimitsProvider } from '@/features/cities/domain/city_limits'
import { liveLimitsProvider } from '@/features/live/domain/live_limits'
import { liveLinksProvider } from '@/features/live/domain/live_links'
import { mediaLimitsProvider } from '@/features/media/domain/media_limits'
import { moderationLimitsProvider } from '@/features/moderation/domain/moderation_limits'
import { notificationLimitsProvider } from '@/features/notifications/domain/notification_limits'
import { peopleLimitsProvider } from '@/features/people/domain/people_limits'
import { profileLinksProvider } from '@/features/people/domain/profile_links'
import { postLimitsProvider } from '@/features/posts/domain/post_limits'
import { signalLimitsProvider } from '@/features/posts/domain/signal_limits'
import { profileLimitsProvider } from '@/features/profile/domain/profile_limits'
import { storyLimitsProvider } from '@/features/stories/domain/story_limits'
import { subscriptionCommerceProvider } from '@/features/subscriptions/domain/subscription_commerce'

/** What the features read of the server configuration. */
export const serverConfigParts: readonly ConfigPart<unknown>[] = [
  loginLimitsProvider,
  profileLimitsProvider,
  inviteLimitsProvider,
  profileLinksProvider,
  liveLinksProvider,
  callLimitsProvider,
  chatLimitsProvider,
  liveLimitsProvider,
  mediaLimitsProvider,
  moderationLimitsProvider,
  notificationLimitsProvider,
  peopleLimitsProvider,
  cityLimitsProvider,
  postLimitsProvider,
  signalLimitsProvider,
  storyLimitsProvider,
  updateSourcesProvider,
  subscriptionCommerceProvider,
]
