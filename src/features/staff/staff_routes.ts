import { plannedScreen, screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { caseLocation, decisionLocation, staffLocation, staffMemberLocation } from './staff_locations'

const forStaff = { right: 'reportsReview', isRare: true } as const

export const staffRoutes: readonly Route[] = [
  screen(staffLocation, () => import('./presentation/staff_screen'), {
    title: { en: 'Moderation', ru: 'Модерация' },
    ...forStaff,
  }),
  screen(caseLocation, () => import('./presentation/case_screen'), {
    title: { en: 'Report', ru: 'Жалоба' },
    ...forStaff,
  }),
  screen(decisionLocation, () => import('./presentation/decision_sheet'), {
    kind: 'sheet',
    title: { en: 'Decision', ru: 'Решение' },
    over: caseLocation,
    ...forStaff,
  }),
  plannedScreen(staffMemberLocation, 'User', 'Пользователь'),
]
