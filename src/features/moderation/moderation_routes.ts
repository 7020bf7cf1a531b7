/*
 * Binds the report address to its sheet, whose code is loaded by a dynamic import when needed.
 */
import { screen } from '@/app/widgets/screen/screen'
import type { Route } from '@/platform/navigation/page'
import { reportLocation } from './moderation_locations'

export const moderationRoutes: readonly Route[] = [
  screen(reportLocation, () => import('./presentation/report_sheet'), {
    kind: 'sheet',
    isTall: false,
    isInner: true,
  }),
]
