import type { Json } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { type ApiPath, path } from '@/core/network/api_path'
import { accountList, keptResource } from '@/core/paging/account_list'
import { apiClientProvider } from '@/core/providers'
import { accountValue } from '@/core/values/account_value'
import { LoadedValue } from '@/core/values/loaded_value'
import { readUserSummary, type UserSummary } from '@/features/people/domain/user_summary'
import { controllerProvider } from '@/platform/container/container'
import { type MyInvite, readMyInvite } from '../domain/my_invite'

const keepAs = 'invites/my-invite'

/** The member's own invitation: one for everybody, until it is renewed. */
class MyInviteController extends LoadedValue<MyInvite> {
  #renewal: Promise<MyInvite> | undefined
  #lastAsked = {}

  constructor(private readonly api: ApiClient) {
    super(() => this.#renewal ?? this.#ask(path`/invites`))
  }

  /** Makes a new code and link. The last ones open nothing any more. */
  async renew() {
    this.#renewal ??= this.#ask(path`/invites/renew`).finally(() => {
      this.#renewal = undefined
    })
    try {
      const renewed = await this.#renewal
      this.learn(() => renewed)
    } catch (error) {
      // If only the answer was lost, the code on the screen is already worthless: so the new one is read.
      this.readSince(performance.now())
      throw error
    }
  }

  /** Only the answer to the latest request is kept on the phone. */
  async #ask(path: ApiPath): Promise<MyInvite> {
    const asked = {}
    this.#lastAsked = asked
    const read = (json: Json) => ({ invite: readMyInvite(json), raw: json.raw })
    const { invite, raw } = await this.api.send('POST', path, { read })
    if (this.#lastAsked === asked) void this.api.keepAnswer(keepAs, raw)
    return invite
  }
}

export const myInviteProvider = controllerProvider('myInvite', ref => {
  const api = ref.watch(apiClientProvider)
  const invite = new MyInviteController(api)
  void invite.showKept(() => api.keptAnswer(keepAs, readMyInvite))
  return accountValue(ref, invite)
})

/** Who came with the member's invitations, the latest first. */
export const joinedProvider = controllerProvider('joined', ref =>
  accountList<UserSummary>(ref, {
    keyOf: ({ id }) => id,
    ...keptResource(ref, path`/invites/joined`, readUserSummary, 'invites/joined'),
  }),
)
