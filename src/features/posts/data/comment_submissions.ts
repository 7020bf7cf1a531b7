import { reporter } from '@/core/errors/reporter'
import { LocalStorageUnavailable } from '@/core/errors/user_facing_error'
import { Json, present } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { ApiException } from '@/core/network/api_exception'
import { path } from '@/core/network/api_path'
import type { LocalStore } from '@/core/storage/local_store'
import { FileError } from '@/platform/files/database'
import { sha256 } from '@/platform/sha256'
import { type CommentDelivery, readCommentDelivery } from '../domain/comment'

/**
 * Sends comments so that each arrives once. The phone notes down the key of a request before it leaves: when the
 * answer is lost, the same words to the same place go under the same key, also after a restart.
 */
export class CommentSubmissions {
  constructor(
    private readonly api: ApiClient,
    private readonly store: LocalStore,
  ) {}

  async submit(postId: string, text: string, replyTo?: string): Promise<CommentDelivery> {
    const body = present({ text, replyTo })
    const content = new TextEncoder().encode(JSON.stringify([postId, body]))
    const entry = `durable:comments.${await sha256(content)}`
    const idempotencyKey = await this.#keyOf(entry)
    try {
      const delivery = await this.api.send('POST', path`/posts/${postId}/comments`, {
        body,
        idempotencyKey,
        read: readCommentDelivery,
      })
      await this.#forget(entry)
      return delivery
    } catch (error) {
      if (error instanceof ApiException && error.code === 'comment_removed') await this.#forget(entry)
      throw error
    }
  }

  async #keyOf(entry: string): Promise<string> {
    try {
      const noted = await this.store.read(entry)
      if (noted) return Json.of(noted).text('requestKey')
      const requestKey = crypto.randomUUID()
      await this.store.write(entry, { requestKey }, { durable: true })
      return requestKey
    } catch (error) {
      if (!(error instanceof FileError)) throw error
      reporter.reportError(error, 'saving comment submission')
      throw new LocalStorageUnavailable(error.message, { cause: error })
    }
  }

  /** The service has decided: what the phone makes of that is no matter of the member's. */
  async #forget(entry: string) {
    try {
      await this.store.remove(entry)
    } catch (error) {
      reporter.reportError(error, 'saving comment submission')
    }
  }
}
