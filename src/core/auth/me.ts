import { controllerProvider, type Loaded, type Provider, provider } from '@/platform/container/container'
import { reporter } from '../errors/reporter'
import { Json, type JsonObject, type Reader } from '../json'
import { appLocaleProvider } from '../l10n/localizations'
import type { ApiClient } from '../network/api_client'
import { path } from '../network/api_path'
import { apiClientProvider } from '../providers'
import { LoadedValue } from '../values/loaded_value'
import { keepTrue } from '../values/upkeep'
import { sessionUserIdProvider } from './session'

const keptAs = 'me'

/**
 * The signed-in member's own record, as the service sends it: each feature reads its part. The one kept on the
 * phone shows first.
 */
class MeController extends LoadedValue<JsonObject> {
  readonly #api: ApiClient | undefined

  /** Without `api` nobody is signed in, and there is no record. */
  constructor(api?: ApiClient) {
    super(async () => api!.getObject(path`/users/me`, readMe), { busy: api !== undefined })
    this.#api = api
  }

  /**
   * Takes over what the service answered to a change of some members of the record. It may be late, and others follow
   * from them: the service is asked once more.
   */
  merge(change: JsonObject) {
    this.update(record => ({ ...record, ...change }))
    this.#keep()
    this.upkeep.mayHaveChanged()
  }

  protected override async load() {
    if (!this.#api) return
    await super.load()
    this.#keep()
  }

  #keep() {
    if (this.isCurrent && this.state.value) void this.#api?.keepAnswer(keptAs, this.state.value)
  }
}

export const meProvider = controllerProvider(
  'me',
  ref => {
    if (ref.watch(sessionUserIdProvider) === undefined) return new MeController()
    const api = ref.watch(apiClientProvider)
    const me = new MeController(api)
    keepTrue(ref, me)
    // The service speaks the member's language in some of its texts.
    ref.listen(appLocaleProvider, () => me.refreshQuietly())
    void me.showKept(() => api.keptAnswer(keptAs, readMe))
    void me.refreshQuietly()
    return me
  },
  { keepAlive: true },
)

/** What one feature reads in the record. One that cannot be read is a failure like no record at all. */
export function partOfMe<T>(name: string, read: Reader<T>): Provider<Loaded<T>> {
  return provider<Loaded<T>>(name, ref => {
    const { value, ...state } = ref.watch(meProvider)
    try {
      return value ? { ...state, value: read(Json.of(value)) } : state
    } catch (error) {
      reporter.reportError(error, `${name} not read`)
      return { error, busy: state.busy }
    }
  })
}

function readMe(json: Json): JsonObject {
  json.text('id')
  json.texts('permissions')
  return json.raw
}
