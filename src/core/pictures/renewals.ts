import { provider } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { Json, type JsonObject } from '../json'
import type { ApiClient } from '../network/api_client'
import { ApiException } from '../network/api_exception'
import type { ApiPath } from '../network/api_path'
import { apiClientProvider } from '../providers'
import type { Picture } from './picture'

/** An address that fails sooner does so for another reason than its age. */
const leastLife = 30_000

/**
 * Reads records again whose addresses no longer work. Whether one has expired only the storage can say: the clock of
 * a phone may be hours off, and would have every picture renewed again and again.
 */
export class Renewals {
  readonly #latest = new Map<ApiPath, Promise<JsonObject>>()

  constructor(private readonly api: ApiClient) {}

  /** Pictures that ask again soon get the same answer, even a refusal: a screen may be full of them. */
  async read(path: ApiPath): Promise<Json> {
    let record = this.#latest.get(path)
    if (!record) {
      record = this.api.getObject(path, json => json.raw)
      this.#latest.set(path, record)
      const forget = () => {
        if (this.#latest.get(path) === record) this.#latest.delete(path)
      }
      const forgetLater = () => after(leastLife, forget)
      record.then(forgetLater, error => (isRefusal(error) ? forgetLater() : forget()))
    }
    return Json.of(await record)
  }

  /** For a member who has pressed "Retry", and will not be put off with an answer from before. */
  forget(path: ApiPath) {
    this.#latest.delete(path)
  }

  /** The picture's new address. Undefined: there is none, or none can be learnt. */
  async addressOf({ source }: Picture): Promise<string | undefined> {
    return source && (await this.read(source.path)).optional.text(source.field)
  }
}

const isRefusal = (error: unknown) => error instanceof ApiException && error.statusCode !== undefined

export const renewalsProvider = provider('renewals', ref => new Renewals(ref.watch(apiClientProvider)), {
  keepAlive: true,
})
