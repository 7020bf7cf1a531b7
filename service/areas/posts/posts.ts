/*
 * Holds the posts in memory and decides who may see them. seenBy, publishedBy and openTo ask
 * whether the author's account is open to the viewer, while find, of and all do not. Likes, tags
 * and removals change the state here first and then go out as 'did' or 'undid' news. When a member
 * leaves or is blocked, listeners set up in the constructor take their likes, comments and tags
 * off the posts concerned.
 */
import { datedId } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { type Comment, without } from './comment'

export interface Post {
  /** Sorts by the time of publication. */
  id: string
  authorId: string
  mediaIds: string[]
  caption: string | null
  hashtags: string[]
  location: string | null
  tagIds: string[]
  likes: Set<string>
  comments: Comment[]
  saves: Set<string>
  sharesCount: number
  viewsCount: number
  createdAt: number
}

/** What an author says of their pictures. */
export type Words = Pick<Post, 'caption' | 'hashtags' | 'tagIds'>

const pinLimit = 3
const mostSuggestions = 20

export class Posts {
  /** Newest first. */
  #all: Post[] = []
  #last = 0
  /** By member, latest first. */
  readonly #pins = new Map<string, string[]>()
  /** Who has seen which post, and for how long at a time. */
  readonly #looks = new Map<string, number>()
  readonly #dismissed = new Set<string>()

  constructor(private readonly world: World) {
    world.news.on('leaving', ({ id }) => this.#forget(id))
    // The event names the blocker first, #wipe the member whose traces go: the blocked member
    // disappears from the blocker's posts, not the other way round.
    world.news.on('blocked', (byId, id) => this.#wipe(id, byId))
  }

  add(...posts: Post[]) {
    // The storage gets a function and not a fixed answer, so the rule reads posts and relations as
    // they are when it runs.
    for (const id of posts.flatMap(({ mediaIds }) => mediaIds))
      this.world.storage.showOnlyTo(id, viewerId => this.#shows(id, viewerId))
    this.#all = [...this.#all, ...posts].sort((a, b) => (a.id < b.id ? 1 : -1))
  }

  /**
   * One open post is enough: a picture used by both a private and a public author can be seen
   * through the public one.
   */
  #shows(mediaId: string, viewerId: string) {
    return this.#all.some(each => each.mediaIds.includes(mediaId) && this.#isOpen(viewerId, each.authorId))
  }

  publish(authorId: string, mediaIds: string[], words: Words): Post {
    // Steps past the last time when the clock has not moved: two posts at 1000 get 1000 and 1001,
    // so their order is certain.
    this.#last = Math.max(this.#last + 1, Date.now())
    const post: Post = {
      id: datedId(this.#last),
      authorId,
      mediaIds,
      ...words,
      location: null,
      likes: new Set(),
      comments: [],
      saves: new Set(),
      sharesCount: 0,
      viewsCount: 0,
      createdAt: this.#last,
    }
    this.add(post)
    this.#tellTagged(post, post.tagIds)
    return post
  }

  /** Whoever was tagged in the post before is not told again. */
  edit(post: Post, { tagIds, ...words }: Words) {
    // Has to be worked out before the loop, since untag shortens post.tagIds. From [a, b] to [b,
    // c], added is [c], a is untagged and b hears nothing.
    const added = tagIds.filter(id => !post.tagIds.includes(id))
    for (const id of post.tagIds) if (!tagIds.includes(id)) this.untag(post, id)
    Object.assign(post, words, { tagIds, location: null })
    this.#tellTagged(post, added)
  }

  get all(): readonly Post[] {
    return this.#all
  }

  of(authorId: string) {
    return this.#all.filter(each => each.authorId === authorId)
  }

  find(id: string) {
    return this.#all.find(each => each.id === id)
  }

  /** The post, if the author's account is open to the viewer. For all others it does not exist. */
  seenBy(viewerId: string, id: string): Post {
    const post = this.find(id)
    if (!post || !this.#isOpen(viewerId, post.authorId)) throw new Refusal(404, 'post_not_found')
    return post
  }

  ownedBy(memberId: string, id: string): Post {
    // seenBy comes first, so a post that is closed to the member gives 404, and no 403 shows that
    // it exists.
    const post = this.seenBy(memberId, id)
    if (post.authorId !== memberId) throw new Refusal(403, 'forbidden')
    return post
  }

  /** The posts of those whom the member follows, and their own. */
  followedBy(memberId: string) {
    const { follows } = this.world.relations
    return this.#all.filter(each => each.authorId === memberId || follows.has(memberId, each.authorId))
  }

  /** The posts of others, without those that the member was not interested in. */
  recommendedTo(memberId: string) {
    return this.openTo(memberId).filter(
      each => each.authorId !== memberId && !this.#dismissed.has(`${memberId} ${each.id}`),
    )
  }

  publishedBy(userId: string, viewerId: string) {
    return this.#isOpen(viewerId, userId) ? this.of(userId) : []
  }

  taggedIn(userId: string, viewerId: string) {
    // Two accounts must be open to the viewer: that of the tagged member, and that of each post's
    // author.
    if (!this.#isOpen(viewerId, userId)) return []
    return this.openTo(viewerId).filter(each => each.tagIds.includes(userId))
  }

  /** Capitals make no difference: nobody remembers which letters were written so. */
  withHashtag(tag: string, viewerId: string) {
    const wanted = tag.toLowerCase()
    return this.openTo(viewerId).filter(each => each.hashtags.some(own => own.toLowerCase() === wanted))
  }

  /** The most used first, each as it was written last. */
  hashtagsLike(start: string, viewerId: string) {
    const found = new Map<string, { tag: string; postsCount: number }>()
    for (const { hashtags } of this.openTo(viewerId)) {
      // Keyed by lower case, so a post with both #Sea and #sea counts once, and the later spelling
      // in it is kept.
      const spellings = new Map(hashtags.map(tag => [tag.toLowerCase(), tag]))
      for (const [key, tag] of spellings) {
        if (!key.startsWith(start.toLowerCase())) continue
        // Posts come newest first, so the tag stored at the first meeting is the latest spelling;
        // older posts raise the count alone.
        const known = found.get(key) ?? { tag, postsCount: 0 }
        found.set(key, { ...known, postsCount: known.postsCount + 1 })
      }
    }
    return [...found.values()].sort((a, b) => b.postsCount - a.postsCount).slice(0, mostSuggestions)
  }

  savedBy(memberId: string) {
    return this.openTo(memberId).filter(each => each.saves.has(memberId))
  }

  pinnedBy(userId: string, viewerId: string) {
    const published = this.publishedBy(userId, viewerId)
    // Follows the order of the pins. A pin whose post is not among the published ones is skipped,
    // so a closed account gives an empty list.
    return (this.#pins.get(userId) ?? []).flatMap(id => published.find(each => each.id === id) ?? [])
  }

  isVideo = (mediaId: string) => this.world.storage.find(mediaId)?.kind === 'VIDEO'

  hasVideo = ({ mediaIds }: Post) => mediaIds.some(this.isVideo)

  pin({ id, authorId }: Post) {
    const pins = this.#pins.get(authorId) ?? []
    // Stands before the limit, so that pinning one of three pinned posts again is not refused.
    if (pins.includes(id)) return
    if (pins.length === pinLimit) throw new Refusal(409, 'post_pin_limit')
    this.#pins.set(authorId, [id, ...pins])
  }

  unpin({ id, authorId }: Post) {
    this.#pins.set(
      authorId,
      (this.#pins.get(authorId) ?? []).filter(each => each !== id),
    )
  }

  remove(post: Post) {
    // Frees the pin, which would otherwise go on counting towards the limit.
    this.unpin(post)
    this.#all = this.#all.filter(each => each !== post)
    this.world.news.emit('undid', { postId: post.id })
  }

  like({ id, authorId, likes }: Post, memberId: string) {
    // A second like ends here, so news goes out just for a real change; unlike does the same
    // through the result of delete.
    if (likes.has(memberId)) return
    likes.add(memberId)
    this.world.news.emit('did', { type: 'POST_LIKE', byId: memberId, toId: authorId, postId: id })
  }

  untag(post: Post, memberId: string) {
    post.tagIds = post.tagIds.filter(each => each !== memberId)
    this.world.news.emit('undid', { type: 'POST_TAG', toId: memberId, postId: post.id })
  }

  #tellTagged({ id, authorId }: Post, tagIds: string[]) {
    for (const toId of tagIds)
      this.world.news.emit('did', { type: 'POST_TAG', byId: authorId, toId, postId: id })
  }

  unlike({ id, authorId, likes }: Post, memberId: string) {
    if (!likes.delete(memberId)) return
    this.world.news.emit('undid', { type: 'POST_LIKE', byId: memberId, toId: authorId, postId: id })
  }

  look(viewerId: string, id: string, milliseconds = 0) {
    const key = `${viewerId} ${id}`
    const post = this.find(id)
    // A view is counted at a viewer's first look. Looks of 1200 and then 800 leave one view, with
    // 1200 kept as the longest.
    if (post && !this.#looks.has(key)) post.viewsCount++
    this.#looks.set(key, Math.max(milliseconds, this.#looks.get(key) ?? 0))
  }

  dismiss(memberId: string, id: string) {
    this.#dismissed.add(`${memberId} ${id}`)
  }

  #isOpen(viewerId: string, authorId: string) {
    return this.world.relations.canSee(viewerId, this.world.members.get(authorId))
  }

  openTo(viewerId: string) {
    // Remembers the answer for each author, so that it is not worked out again for every post.
    // Nothing is kept between calls, so a change in relations counts at the next one.
    const authors = new Map<string, boolean>()
    return this.#all.filter(({ authorId }) => {
      if (!authors.has(authorId)) authors.set(authorId, this.#isOpen(viewerId, authorId))
      return authors.get(authorId)
    })
  }

  /** Takes every trace of a member off another's posts. */
  #wipe(memberId: string, authorId: string) {
    for (const post of this.of(authorId)) {
      post.likes.delete(memberId)
      // Comments go first, with the replies under them, so the loop below touches just those that
      // stay.
      post.comments = without(post.comments, each => each.authorId === memberId)
      for (const { likes } of post.comments) likes.delete(memberId)
      post.tagIds = post.tagIds.filter(each => each !== memberId)
    }
  }

  #forget(memberId: string) {
    // The member's own posts go first, so what is left belongs to others. The Set names each
    // author once, because #wipe itself goes through all posts of an author.
    this.#all = this.#all.filter(each => each.authorId !== memberId)
    for (const authorId of new Set(this.#all.map(each => each.authorId))) this.#wipe(memberId, authorId)
  }

  /**
   * Does not ask whether the viewer may see the post; the caller has to settle that before. The
   * viewer decides just liked and isOwn.
   */
  view(post: Post, viewerId: string) {
    const { members, storage } = this.world
    const { id, caption, hashtags, location, likes, comments, saves, sharesCount, viewsCount } = post
    return {
      id,
      author: members.summary(members.get(post.authorId)),
      media: post.mediaIds.map(each => storage.record(each)),
      caption,
      location,
      tags: members.summaries(post.tagIds),
      hashtags,
      likesCount: likes.size,
      commentsCount: comments.length,
      sharesCount,
      savesCount: saves.size,
      liked: likes.has(viewerId),
      createdAt: new Date(post.createdAt).toISOString(),
      isOwn: post.authorId === viewerId,
      viewsCount,
    }
  }
}
