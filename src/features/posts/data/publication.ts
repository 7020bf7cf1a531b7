import { SingleWrite } from '@/core/network/single_write'
import type { Publication } from '@/features/media/data/publication'
import type { Post } from '../domain/post'
import { type PostWords, sameWords } from '../domain/post_words'

export interface Publisher {
  publish(mediaIds: readonly string[], words: PostWords, key: string): Promise<Post>
  edit(post: Post, words: PostWords): Promise<void>
}

/** One post, however often it is sent. What has been changed since the first attempt follows as an edit. */
export class PostPublication implements Publication<PostWords> {
  readonly #first = new SingleWrite(
    ({ mediaIds, words }: { mediaIds: readonly string[]; words: PostWords }, key) =>
      this.publisher.publish(mediaIds, words, key),
  )
  #post: Post | undefined
  /** What the post says at the service, as far as that is certain. */
  #said: PostWords | undefined

  constructor(private readonly publisher: Publisher) {}

  get hasBegun() {
    return this.#first.sent !== undefined
  }

  async send(mediaIds: readonly string[], words: PostWords) {
    if (!this.#post) {
      this.#post = await this.#first.send({ mediaIds, words })
      this.#said = this.#first.sent?.words
    }
    if (this.#said && sameWords(this.#said, words)) return
    this.#said = undefined
    await this.publisher.edit(this.#post, words)
    this.#said = words
  }
}
