import { accountValue } from '@/core/account_value'
import { LoadedValue } from '@/core/loaded_value'
import type { ApiClient } from '@/core/network/api_client'
import { path } from '@/core/network/api_path'
import { accountList, keptResource } from '@/core/paging/account_list'
import { apiClientProvider } from '@/core/providers'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import { controllerProvider } from '@/platform/container/container'
import { Turns } from '@/platform/turns'
import { type MyInvite, readMyInvite } from '../domain/my_invite'

const answer = { read: readMyInvite, keepAs: 'invites/my-invite' }

/** The member's own invitation: one for everybody, until it is renewed. */
class MyInviteController extends LoadedValue<MyInvite> {
  /** So the answer that is kept on the phone is the one of the last request. */
  readonly #turns: Turns

  constructor(
    private readonly api: ApiClient,
    turns = new Turns(),
  ) {
    super(() => turns.take('invite', () => api.send('POST', path`/invites`, answer)))
    this.#turns = turns
  }

  /** The code and the link of before open nothing any more. */
  async renew() {
    try {
      const renewed = await this.#turns.take('invite', () =>
        this.api.send('POST', path`/invites/renew`, answer),
      )
      this.update(() => renewed)
    } catch (error) {
      // When only the answer was lost, the code on the screen is dead.
      await this.refreshQuietly()
      throw error
    }
  }
}

export const myInviteProvider = controllerProvider('myInvite', ref => {
  const api = ref.watch(apiClientProvider)
  const invite = new MyInviteController(api)
  void invite.showKept(() => api.keptAnswer(answer.keepAs, readMyInvite))
  return accountValue(ref, invite)
})

/** Who came with the member's invitations, the latest first. */
export const joinedProvider = controllerProvider('joined', ref =>
  accountList<UserSummary>(ref, {
    keyOf: ({ id }) => id,
    ...keptResource(ref, path`/invites/joined`, readUserSummary, 'invites/joined'),
  }),
)
