import { meProvider } from '@/core/auth/me'
import { sessionUserIdProvider } from '@/core/auth/session'
import type { Events } from '@/core/events'
import type { Records } from '@/core/records/records'
import { provider } from '@/platform/container/container'
import { Turns } from '@/platform/time/turns'
import { type Feeds, feedsProvider } from '../data/feeds'
import { type PostEvent, postEventsProvider } from '../data/post_events'
import { postRecordsProvider } from '../data/post_records'
import {
  ownPostsRepositoryProvider,
  type PostsRepository,
  postsRepositoryProvider,
} from '../data/posts_repository'
import { type Post, withLiked } from '../domain/post'
import { type PostWords, sameWords, wordsOf } from '../domain/post_words'

interface Needs {
  readonly posts: Records<Post>
  readonly repository: PostsRepository
  /** Sends edits in the name of this account, also when the member changes to another one at once. */
  readonly own: Pick<PostsRepository, 'edit'>
  readonly feeds: Pick<Feeds, 'drop' | 'clear'>
  readonly events: Events<PostEvent>
  readonly myId: string | undefined
  /** Called when the number of the member's posts changes: their profile shows it. */
  readonly ownPostsChanged: () => unknown
}

/** One tap on the heart, which the next one replaces. */
interface LikeWish {
  readonly liked: boolean
  readonly undo: () => void
}

/** What the signed-in member does to posts. A failure reaches the caller, to be shown. */
export class PostActions {
  readonly #likes = new Map<string, LikeWish>()
  readonly #savings = new Turns()
  /** For each post with a wish on its way: whether it is saved at the service. */
  readonly #saves = new Map<string, { isSaved: boolean }>()
  readonly #deletions = new Map<string, Promise<void>>()
  /** Posts with an edit that has no answer: the service may say something else of them than their records. */
  readonly #unsettled = new Set<string>()

  constructor(private readonly needs: Needs) {}

  /** The heart changes at once. However often it is tapped, one request is under way, and the last wish wins. */
  async toggleLike(id: string) {
    const { posts } = this.needs
    const post = posts.get(id)
    if (!post) return
    const last = this.#likes.get(id)
    const liked = !post.liked
    this.#likes.set(id, { liked, undo: posts.wish(id, withLiked(liked)) })
    last?.undo()
    if (!last) await this.#sendLikes(id)
  }

  /** The mark changes at once, and the last wish wins. */
  async setSaved(id: string, saved: boolean) {
    const { repository, events } = this.needs
    const tell = (saved: boolean) => events.tell({ kind: 'saved', postId: id, saved })
    const wish = { isSaved: this.#saves.get(id)?.isSaved ?? !saved }
    this.#saves.set(id, wish)
    tell(saved)
    try {
      const isSaved = await this.#savings.take(id, () => repository.setSaved(id, saved))
      this.#saves.get(id)!.isSaved = isSaved
    } finally {
      if (this.#saves.get(id) === wish) {
        this.#saves.delete(id)
        tell(wish.isSaved)
      }
    }
  }

  delete(post: Post): Promise<void> {
    const { id } = post
    let deletion = this.#deletions.get(id)
    if (!deletion) {
      deletion = this.#delete(post).finally(() => this.#deletions.delete(id))
      this.#deletions.set(id, deletion)
    }
    return deletion
  }

  async setPinned(post: Post, pinned: boolean) {
    const { repository, events } = this.needs
    await repository.setPinned(post.id, pinned)
    events.tell({ kind: 'pinned', post })
  }

  async untagMe(id: string) {
    const { repository, events, myId } = this.needs
    if (myId === undefined) return
    await repository.untagMe(id, myId)
    events.tell({ kind: 'untagged', postId: id, userId: myId })
  }

  async notInterested(id: string) {
    const { repository, feeds, events } = this.needs
    await repository.notInterested(id)
    events.tell({ kind: 'dismissed', postId: id })
    await feeds.drop(id, ['recommended', 'reels'])
  }

  async edit(post: Post, words: PostWords) {
    const { id, location } = post
    if (!this.#unsettled.has(id) && location === undefined && sameWords(wordsOf(post), words)) return
    this.#unsettled.add(id)
    const after = await this.needs.own.edit(id, words)
    this.#unsettled.delete(id)
    this.needs.events.tell({ kind: 'edited', before: post, after })
  }

  /** Shows a post that was published. Its author may have changed or deleted it since it was `asked` for. */
  published(post: Post, asked: number) {
    const { posts, events, myId, ownPostsChanged } = this.needs
    if (post.author.id !== myId) return
    posts.put([post], asked)
    if (!posts.isGone(post.id)) events.tell({ kind: 'published', post })
    ownPostsChanged()
  }

  async #sendLikes(id: string) {
    const { posts, repository } = this.needs
    const wish = () => this.#likes.get(id)!
    try {
      for (let sent = wish(); ; sent = wish()) {
        try {
          await repository.setLiked(id, sent.liked)
          posts.change(id, withLiked(sent.liked))
          if (wish().liked === sent.liked) return
        } catch (error) {
          // If the member has tapped again since, this failure is no news.
          if (wish() === sent) throw error
        }
      }
    } finally {
      wish().undo()
      this.#likes.delete(id)
    }
  }

  async #delete(post: Post) {
    await this.needs.repository.delete(post.id)
    await this.removed(post)
  }

  /** Takes a post that was deleted out of all lists. */
  async removed(post: Post) {
    const { posts, feeds, events, ownPostsChanged } = this.needs
    posts.remove([post.id])
    events.tell({ kind: 'deleted', post })
    ownPostsChanged()
    await feeds.clear([post.id])
  }
}

export const postActionsProvider = provider(
  'postActions',
  ref => {
    const me = ref.watch(meProvider.controller)
    return new PostActions({
      posts: ref.watch(postRecordsProvider),
      repository: ref.watch(postsRepositoryProvider),
      own: ref.watch(ownPostsRepositoryProvider),
      feeds: ref.watch(feedsProvider),
      events: ref.watch(postEventsProvider),
      myId: ref.watch(sessionUserIdProvider),
      ownPostsChanged: () => me.refreshQuietly(),
    })
  },
  // What the member tapped is done, also when they leave the page at once.
  { keepAlive: true },
)
