import { plannedScreen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { caseLocation, staffLocation, staffMemberLocation } from './moderation_locations'

export const moderationRoutes: readonly Route[] = [
  plannedScreen(staffLocation, 'Moderation', 'Модерация'),
  plannedScreen(caseLocation, 'Case', 'Обращение'),
  plannedScreen(staffMemberLocation, 'Member', 'Участник'),
]
