import { Json } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { publicApiClientProvider } from '@/core/network/api_clients'
import { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import { deviceStoreProvider, type LocalStore } from '@/core/storage/local_store'
import { readUserSummary } from '@/features/people/domain/user_summary'
import { Controller, controllerProvider, type Loaded } from '@/platform/container/container'
import {
  type PendingInvitation,
  readPendingInvitation,
  writePendingInvitation,
} from '../domain/pending_invitation'

const storeKey = 'pending-invitation'

/**
 * The invitation in hand. It belongs to the phone and outlives the page: its person still has to confirm an
 * address in another app.
 */
export class PendingInvitationController extends Controller<Loaded<PendingInvitation | undefined>> {
  readonly #restored: Promise<void>

  constructor(
    private readonly store: LocalStore,
    private readonly api: ApiClient,
  ) {
    super({ busy: true })
    this.#restored = this.#restore()
  }

  async current(): Promise<PendingInvitation | undefined> {
    await this.#restored
    return this.state.value
  }

  /** Asks the service who invites. A good invitation is then the one in hand. */
  async open(code: string, signal?: AbortSignal): Promise<PendingInvitation> {
    try {
      const invitation = await this.api.getObject(
        path`/invites/${code}`,
        json => ({ code, ...inviterOf(json) }),
        signal && { signal },
      )
      await this.store.write(storeKey, writePendingInvitation(invitation))
      this.#show(invitation)
      return invitation
    } catch (error) {
      if (isInvitationRefusal(error)) await this.drop(code)
      throw error
    }
  }

  /** Forgets an invitation that the service takes no more, unless another one is in hand by now. */
  async drop(code: string): Promise<void> {
    if ((await this.current())?.code === code) await this.clear()
  }

  async clear(): Promise<void> {
    await this.store.remove(storeKey)
    this.#show(undefined)
  }

  async #restore() {
    try {
      const kept = await this.store.read(storeKey)
      if (this.state.busy) this.#show(kept && readPendingInvitation(Json.of(kept)))
    } catch (error) {
      this.reportFailure(error)
      if (this.state.busy) this.state = { error, busy: false }
    }
  }

  #show(value: PendingInvitation | undefined) {
    this.state = { value, busy: false }
  }
}

function inviterOf(json: Json) {
  const inviter = json.optional.object('inviter', readUserSummary)
  return inviter && { inviter }
}

/** The service will not take this invitation, however often it is asked. */
export const isInvitationRefusal = (error: unknown) =>
  error instanceof ApiException &&
  ['invite_invalid', 'invite_expired', 'invite_used_up'].includes(error.code ?? '')

export const pendingInvitationProvider = controllerProvider(
  'pendingInvitation',
  ref => new PendingInvitationController(ref.read(deviceStoreProvider), ref.read(publicApiClientProvider)),
  { keepAlive: true },
)
