/*
 * Connects the staff locations with their screens, titles and required rights. Each screen is
 * imported through a function, so its code loads only when that is called. The two sheets name the
 * location they lie over, and ask for a narrower right than the pages.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import {
  caseLocation,
  decisionLocation,
  newSanctionLocation,
  staffLocation,
  staffMemberLocation,
} from './staff_locations'

/**
 * Spread into each route. Where a route has its own `right`, it must come after the spread, since
 * the later key wins: before it, the decision sheet would ask for `reportsReview` instead of
 * `contentHide`.
 */
const forStaff = { right: 'reportsReview', isRare: true } as const

export const staffRoutes: readonly Route[] = [
  screen(staffLocation, () => import('./presentation/staff_screen'), {
    title: { en: 'Moderation', ru: 'Модерация' },
    ...forStaff,
  }),
  screen(caseLocation, () => import('./presentation/cases/case_screen'), {
    title: { en: 'Report', ru: 'Жалоба' },
    ...forStaff,
  }),
  screen(decisionLocation, () => import('./presentation/cases/decision_sheet'), {
    kind: 'sheet',
    title: { en: 'Decision', ru: 'Решение' },
    over: caseLocation,
    isInner: true,
    ...forStaff,
    right: 'contentHide',
  }),
  screen(staffMemberLocation, () => import('./presentation/members/member_record_screen'), {
    title: { en: 'User', ru: 'Пользователь' },
    ...forStaff,
  }),
  screen(newSanctionLocation, () => import('./presentation/members/new_sanction_sheet'), {
    kind: 'sheet',
    isTall: false,
    title: { en: 'New sanction', ru: 'Новая санкция' },
    over: staffMemberLocation,
    isInner: true,
    ...forStaff,
    right: 'sanctionsTemporary',
  }),
]
