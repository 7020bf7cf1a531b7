import type { ReactNode } from 'react'
import { sessionUserIdProvider } from '@/core/auth/session'
import { type JsonObject, present } from '@/core/json'
import { pendingOpeningProvider } from '@/core/navigation/pending_opening'
import { CallNews } from '@/features/calls/presentation/call_news'
import { CallPip } from '@/features/calls/presentation/call_pip'
import { callRingingProvider } from '@/features/calls/presentation/call_ringing'
import { refusedLinesProvider } from '@/features/live/chat/presentation/live_lines'
import { LivePip } from '@/features/live/small_window/presentation/live_pip'
import { stageCallProvider } from '@/features/live/stage/presentation/stage_call'
import { StageCallBanner } from '@/features/live/stage/presentation/stage_call_banner'
import { sanctionNoticesProvider } from '@/features/moderation/presentation/sanction_notices'
import { ForegroundNotificationBanner } from '@/features/notifications/presentation/foreground_notification_banner'
import { foregroundNotificationsProvider } from '@/features/notifications/presentation/foreground_notifications'
import { pushRegistrationProvider } from '@/features/notifications/presentation/push_registration'
import type { Scope } from '@/platform/container/container'
import { ringerProvider } from '@/platform/sound/ringer'
import { callScreenRoutingProvider } from '../call_screen_routing'
import { draw } from '../draw'
import { pushRoutingProvider } from './push_routing'
import { shadeKeeperProvider } from './shade_keeper'

/** All that hear news. They begin in one go: that is when they hear what they have missed. */
const duties = [
  pushRegistrationProvider,
  pushRoutingProvider,
  shadeKeeperProvider,
  foregroundNotificationsProvider,
  callScreenRoutingProvider,
  stageCallProvider,
  refusedLinesProvider,
  sanctionNoticesProvider,
  callRingingProvider,
  // The ringer must be there before the first touch, or it stays silent on an iPhone.
  ringerProvider,
]

/** Starts everything that announces something. Returns what takes the pushes that come while the app is in front. */
export function startAnnouncers(scope: Scope): (push: JsonObject) => Promise<boolean> {
  for (const duty of duties) scope.subscribe(duty, () => {})
  const open = (location: string) =>
    scope
      .read(pendingOpeningProvider)
      .open(location, present({ userId: scope.read(sessionUserIdProvider), isOver: true }))
  // Each banner is drawn for itself: a fault in one leaves the others alone.
  const drawApart = (view: ReactNode) =>
    draw(document.body.appendChild(document.createElement('div')), scope, view)
  drawApart(<ForegroundNotificationBanner onOpen={open} />)
  drawApart(<StageCallBanner onOpen={open} />)
  drawApart(<CallNews />)
  drawApart(<CallPip />)
  drawApart(<LivePip />)
  return push => scope.read(pushRoutingProvider)(push)
}
