import { meProvider, partOfMe } from '@/core/auth/me'
import type { Events } from '@/core/events'
import { Json, type JsonObject } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { apiName } from '@/core/network/api_enum'
import { path } from '@/core/network/api_path'
import { apiClientProvider } from '@/core/providers'
import { relationNewsProvider } from '@/features/people/data/relations'
import { Controller, controllerProvider } from '@/platform/container/container'
import { Turns } from '@/platform/turns'
import { type MyPrivacy, readMyPrivacy } from '../domain/privacy'

export const myPrivacyProvider = partOfMe('myPrivacy', readMyPrivacy)

/** What the actions need of the member's own record. */
interface OwnRecord {
  readonly state: { readonly value?: JsonObject }
  merge(change: JsonObject): void
  refreshQuietly(): Promise<void>
}

/** Changes the member's privacy. The state is what is being saved: it lies over the member's record. */
export class PrivacyActions extends Controller<Partial<MyPrivacy>> {
  readonly #turns = new Turns()

  constructor(
    private readonly api: ApiClient,
    private readonly me: OwnRecord,
    private readonly relationNews: Events<void>,
  ) {
    super({})
  }

  /** The changes reach the service one after the other. While a setting is being saved, it takes no other value. */
  async change<K extends keyof MyPrivacy>(setting: K, value: MyPrivacy[K]): Promise<void> {
    if (setting in this.state) return
    this.state = { ...this.state, [setting]: value }
    try {
      await this.#turns.take('change', () => this.#save(setting, value))
    } catch (error) {
      // Nobody is told of what an earlier session wanted.
      if (this.isCurrent) throw error
    } finally {
      const { [setting]: _, ...rest } = this.state
      this.state = rest as Partial<MyPrivacy>
    }
  }

  async #save(setting: keyof MyPrivacy, value: MyPrivacy[keyof MyPrivacy]) {
    const { me } = this
    if (me.state.value && readMyPrivacy(Json.of(me.state.value))[setting] === value) return
    try {
      const body = { [setting]: typeof value === 'string' ? apiName(value) : value }
      me.merge(await this.api.send('PUT', path`/privacy`, { body, read: json => json.raw }))
    } catch (error) {
      // When only the answer was lost, the change is in force.
      void me.refreshQuietly()
      throw error
    } finally {
      // Who may see what depends on it.
      if (setting === 'isPrivate' && this.isCurrent) this.relationNews.tell()
    }
  }
}

export const privacyActionsProvider = controllerProvider(
  'privacyActions',
  ref =>
    new PrivacyActions(
      ref.watch(apiClientProvider),
      ref.watch(meProvider.controller),
      ref.watch(relationNewsProvider),
    ),
  // What was changed is saved, also when the member leaves the settings at once.
  { keepAlive: true },
)
