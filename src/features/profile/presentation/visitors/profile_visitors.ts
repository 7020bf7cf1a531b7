/*
 * Provides the paged list of profile visitors, read from the service, with news of visits and of
 * relations passed to the list. Each entry of the answer holds the member under `user`.
 */
import { path } from '@/core/network/api_path'
import { accountList, keptResource } from '@/core/paging/account_list'
import { realtimeEvents } from '@/core/realtime/realtime_events'
import { relationNewsProvider } from '@/features/people/data/relations'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import { controllerProvider } from '@/platform/container/container'

/**
 * The reader returns undefined, so this news says only that the visits changed; who came has to be
 * read from the list.
 */
const visitNewsProvider = realtimeEvents('profileVisitNews', { 'profile:visits_changed': () => undefined })

/** Who has looked at the signed-in member's profile, the latest first. */
export const profileVisitorsProvider = controllerProvider('profileVisitors', ref =>
  accountList<UserSummary>(
    ref,
    {
      keyOf: user => user.id,
      ...keptResource(
        ref,
        path`/users/me/profile-visitors`,
        json => json.object('user', readUserSummary),
        'profile-visitors',
      ),
    },
    visitNewsProvider,
    relationNewsProvider,
  ),
)
