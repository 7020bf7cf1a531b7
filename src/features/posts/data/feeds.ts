import type { Reader } from '@/core/json'
import type { ApiClient } from '@/core/network/api_client'
import { type ApiPath, path } from '@/core/network/api_path'
import { type Page, readPage } from '@/core/network/page'
import { apiClientProvider } from '@/core/providers'
import type { Records, Unread } from '@/core/records/records'
import { provider } from '@/platform/container/container'
import { Turns } from '@/platform/time/turns'
import { type Post, readPost, writePost } from '../domain/post'
import { postRecordsProvider } from './post_records'
import { withIds } from './posts_repository'

/** `following` has the posts of those whom the member follows. For the others, the service chooses. */
export type Feed = 'following' | 'recommended' | 'reels'

const paths: Record<Feed, ApiPath> = {
  following: path`/feed/following`,
  recommended: path`/feed/recommended`,
  reels: path`/feed/reels`,
}

const allFeeds = Object.keys(paths) as readonly Feed[]

/** A start has no time for the copy in a page of a post that the phone knows anyway. */
const readLater: Reader<Unread<Post>> = json => ({ id: json.text('id'), read: () => readPost(json) })

/** The feeds, whose first pages stay on the phone for the next start. */
export class Feeds {
  readonly #turns = new Turns()
  /** Posts that were dropped: a page that was on its way then may still hold them. */
  readonly #dropped: Record<Feed, Set<string>> = {
    following: new Set(),
    recommended: new Set(),
    reels: new Set(),
  }

  /** Pages that were read before their list opened. */
  readonly #ahead = new Map<Feed, Promise<Page<string> | undefined>>()
  #isHomeRead = false

  constructor(
    private readonly api: ApiClient,
    private readonly posts: Records<Post>,
  ) {}

  async page(feed: Feed, cursor?: string): Promise<Page<string>> {
    const asked = this.posts.moment()
    const page = await this.api.getPage(paths[feed], readPost, { query: { cursor } })
    this.posts.put(page.items, asked)
    if (cursor === undefined) void this.#turns.take(feed, () => this.#keep(feed, page))
    return withIds(page)
  }

  /** The first page from the last time. Its posts are as the phone knows them, which may be newer than the page. */
  keptPage(feed: Feed): Promise<Page<string> | undefined> {
    const page = this.#ahead.get(feed) ?? this.#restore(feed)
    this.#ahead.delete(feed)
    // From the reels, most members go on to "Home", and some at once.
    if (feed === 'reels' && !this.#isHomeRead) this.#ahead.set('following', this.#restore('following'))
    if (feed !== 'recommended') this.#isHomeRead = true
    return page
  }

  async #restore(feed: Feed): Promise<Page<string> | undefined> {
    const page = await this.#turns.take(feed, () => this.#kept(feed, readLater))
    if (!page) return undefined
    const ids = withIds(page)
    await this.posts.restore(ids.items, page.items)
    return ids
  }

  /** Takes a post off the kept pages for good: it must not come back with the next start. */
  async drop(id: string, feeds: readonly Feed[]) {
    for (const feed of feeds) this.#dropped[feed].add(id)
    await this.clear([id], feeds)
  }

  /** Takes posts that are gone off the kept pages. */
  async clear(gone: readonly string[], feeds = allFeeds) {
    for (const feed of feeds) this.#ahead.delete(feed)
    await Promise.all(
      feeds.map(feed =>
        this.#turns.take(feed, async () => {
          const page = await this.#kept(feed, readPost)
          if (page?.items.some(({ id }) => gone.includes(id))) await this.#keep(feed, page)
        }),
      ),
    )
  }

  #kept<T>(feed: Feed, read: Reader<T>) {
    return this.api.keptAnswer(`feed.${feed}`, readPage(read))
  }

  #keep(feed: Feed, { items, nextCursor }: Page<Post>) {
    this.#ahead.delete(feed)
    const kept = items.filter(({ id }) => !(this.#dropped[feed].has(id) || this.posts.isGone(id)))
    return this.api.keepAnswer(`feed.${feed}`, { items: kept.map(writePost), nextCursor })
  }
}

export const feedsProvider = provider(
  'feeds',
  ref => {
    const posts = ref.watch(postRecordsProvider)
    const feeds = new Feeds(ref.watch(apiClientProvider), posts)
    ref.onDispose(posts.gone.listen(gone => void feeds.clear(gone)))
    return feeds
  },
  { keepAlive: true },
)
