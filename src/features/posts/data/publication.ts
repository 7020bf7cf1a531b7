import { ApiException } from '@/core/network/api_exception'
import type { Post } from '../domain/post'
import { type PostWords, sameWords } from '../domain/post_words'

export interface Publisher {
  publish(mediaIds: readonly string[], words: PostWords, key: string): Promise<Post>
  edit(post: Post, words: PostWords): Promise<void>
}

/**
 * One post, however often it is sent. While nobody knows whether an attempt arrived, it is repeated as it was, under
 * its key; what has been changed since follows as an edit.
 */
export class Publication {
  #attempt:
    | { readonly key: string; readonly mediaIds: readonly string[]; readonly words: PostWords }
    | undefined
  #post: Post | undefined
  /** What the post says at the service, as far as that is certain. */
  #said: PostWords | undefined

  constructor(private readonly publisher: Publisher) {}

  /** Its pictures cannot change any more: there is a post with them, or may be. */
  get hasBegun() {
    return this.#attempt !== undefined
  }

  async send(mediaIds: readonly string[], words: PostWords) {
    const post = (this.#post ??= await this.#publish(mediaIds, words))
    if (this.#said && sameWords(this.#said, words)) return
    this.#said = undefined
    await this.publisher.edit(post, words)
    this.#said = words
  }

  async #publish(mediaIds: readonly string[], words: PostWords) {
    const attempt = (this.#attempt ??= { key: crypto.randomUUID(), mediaIds, words })
    try {
      const post = await this.publisher.publish(attempt.mediaIds, attempt.words, attempt.key)
      this.#said = attempt.words
      return post
    } catch (error) {
      if (isRefusal(error)) this.#attempt = undefined
      throw error
    }
  }
}

const decisions = [400, 403, 404, 409, 422]

/** The service has looked at this very attempt, and made nothing of it: an expired token, say, tells nothing of that. */
const isRefusal = (error: unknown) =>
  error instanceof ApiException &&
  (error.code === 'media_processing' ||
    (decisions.includes(error.statusCode ?? 0) && error.code !== 'request_in_progress'))
