import { plannedScreen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { caseLocation, decisionLocation, staffLocation, staffMemberLocation } from './staff_locations'

export const staffRoutes: readonly Route[] = [
  plannedScreen(staffLocation, 'Moderation', 'Модерация'),
  plannedScreen(caseLocation, 'Report', 'Жалоба'),
  plannedScreen(decisionLocation, 'Decision', 'Решение', 'sheet'),
  plannedScreen(staffMemberLocation, 'User', 'Пользователь'),
]
