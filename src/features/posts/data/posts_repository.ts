import { type Json, present } from '@/core/json'
import { type ApiClient, lastWords } from '@/core/network/api_client'
import { isClosed, unlessMissing } from '@/core/network/api_exception'
import { type ApiPath, path } from '@/core/network/api_path'
import type { Page } from '@/core/network/page'
import { apiClientProvider, ownApiClientProvider } from '@/core/providers'
import type { Records } from '@/core/records/records'
import { readConnection } from '@/features/people/domain/relationship'
import { provider } from '@/platform/container/container'
import { type HashtagSuggestion, readHashtagSuggestion } from '../domain/hashtag'
import { type Post, readPost } from '../domain/post'
import { type PostSignal, writePostSignal } from '../domain/post_signal'
import type { PostWords } from '../domain/post_words'
import { postRecordsProvider } from './post_records'

interface PageOptions {
  readonly cursor?: string | undefined
  readonly videosOnly?: boolean
  /** Asks for newer posts than the cursor, the nearest first, instead of older ones. */
  readonly newer?: boolean
  readonly hashtag?: string
}

export const withIds = (page: Page<{ readonly id: string }>): Page<string> => ({
  ...page,
  items: page.items.map(({ id }) => id),
})

/** When the count is null, the post is gone. */
const readSaved = (json: Json) => ({
  saved: json.boolean('saved'),
  savesCount: json.value('savesCount', 'integer or null', value =>
    value === null ? ('gone' as const) : Number.isSafeInteger(value) ? (value as number) : undefined,
  ),
})

/**
 * What the service knows of posts, and does with them. Every post that comes goes into the records; callers get ids,
 * so that nobody shows a copy of their own.
 */
export class PostsRepository {
  readonly #reads = new Map<string, Promise<void>>()

  constructor(
    private readonly api: ApiClient,
    private readonly posts: Records<Post>,
  ) {}

  /** Reads the post anew. Who asks while that is under way shares it. */
  read(id: string): Promise<void> {
    let read = this.#reads.get(id)
    if (!read) {
      read = this.#read(id).finally(() => this.#reads.delete(id))
      this.#reads.set(id, read)
    }
    return read
  }

  async page(from: ApiPath, options: PageOptions = {}): Promise<Page<string>> {
    const asked = this.posts.moment()
    const { cursor, videosOnly, newer, hashtag } = options
    const direction = newer ? 'newer' : undefined
    const query = { cursor, videosOnly: videosOnly || undefined, direction, tag: hashtag }
    const page = await this.api.getPage(from, readPost, { query })
    this.posts.put(page.items, asked)
    return withIds(page)
  }

  async pinnedPosts(userId: string): Promise<string[]> {
    const asked = this.posts.moment()
    const pinned = await this.api.getList(path`/users/${userId}/pinned-posts`, readPost)
    this.posts.put(pinned, asked)
    return pinned.map(({ id }) => id)
  }

  /** The hashtags that begin with `start`, the most used first. */
  hashtags(start: string, signal: AbortSignal): Promise<HashtagSuggestion[]> {
    const read = (json: Json) => json.list('items', readHashtagSuggestion)
    return this.api.getObject(path`/posts/hashtags`, read, { query: { tag: start }, signal })
  }

  async setLiked(id: string, liked: boolean) {
    const method = liked ? 'POST' : 'DELETE'
    await this.posts.about(id, () => this.api.send(method, path`/posts/${id}/like`))
  }

  likers(id: string, cursor?: string) {
    const ask = () => this.api.getPage(path`/posts/${id}/likes`, readConnection, { query: { cursor } })
    return this.posts.about(id, ask)
  }

  isSaved(id: string): Promise<boolean> {
    return this.#saved(id, () => this.api.getObject(path`/posts/${id}/saved`, readSaved))
  }

  setSaved(id: string, saved: boolean): Promise<boolean> {
    const method = saved ? 'PUT' : 'DELETE'
    return this.#saved(id, () => this.api.send(method, path`/posts/${id}/saved`, { read: readSaved }))
  }

  async setPinned(id: string, pinned: boolean) {
    const method = pinned ? 'PUT' : 'DELETE'
    await this.posts.about(id, () => this.api.send(method, path`/posts/${id}/pin`))
  }

  untagMe(id: string, myId: string): Promise<void> {
    return this.posts.about(id, async () => {
      await this.api.send('DELETE', path`/posts/${id}/tags/me`)
      this.posts.change(id, post => ({ ...post, tags: post.tags.filter(each => each.id !== myId) }))
    })
  }

  /** Also removes the post's location: the app can't change it yet, and it may no longer fit. */
  edit(id: string, words: PostWords): Promise<Post> {
    return this.posts.about(id, async () => {
      const body = { caption: null, location: null, ...words }
      const edited = await this.api.send('PATCH', path`/posts/${id}`, { body, read: readPost })
      const { caption, location, hashtags, tags } = edited
      this.posts.change(id, post => present({ ...post, caption, location, hashtags, tags }))
      return edited
    })
  }

  async delete(id: string) {
    await this.api.send('DELETE', path`/posts/${id}`).catch(unlessMissing)
    this.posts.remove([id])
  }

  /** Tells what was seen. That is worth no second try. `isLast`: the page may close at any moment. */
  async sendSignals(signals: readonly PostSignal[], isLast: boolean) {
    const events = signals.map(writePostSignal)
    const how = isLast ? lastWords : { retry: false }
    await this.api.send('POST', path`/feed/events`, { body: { events }, ...how })
  }

  async notInterested(postId: string) {
    const events = [writePostSignal({ postId, type: 'notInterested' })]
    await this.api.send('POST', path`/feed/events`, { body: { events }, outlivesPage: true })
  }

  #read(id: string): Promise<void> {
    const read = async (asked: number) =>
      this.posts.put([await this.api.getObject(path`/posts/${id}`, readPost)], asked)
    return this.posts.about(id, read, isClosed)
  }

  #saved(id: string, ask: () => Promise<ReturnType<typeof readSaved>>): Promise<boolean> {
    return this.posts.about(id, async asked => {
      const { saved, savesCount } = await ask()
      if (savesCount === 'gone') this.posts.remove([id], asked)
      else this.posts.settle(id, { savesCount }, asked)
      return saved
    })
  }
}

export const postsRepositoryProvider = provider(
  'postsRepository',
  ref => new PostsRepository(ref.watch(apiClientProvider), ref.watch(postRecordsProvider)),
  { keepAlive: true },
)

/** Sends in the name of this account, also when the member changes to another one at once. */
export const ownPostsRepositoryProvider = provider(
  'ownPostsRepository',
  ref => new PostsRepository(ref.watch(ownApiClientProvider), ref.watch(postRecordsProvider)),
)
