/*
 * Reads and changes the comments of posts, which live in each post's own array and not in a store
 * of this class. A lookup by comment id searches the posts for the one that holds it and then asks
 * Posts.seenBy, so a comment is no more visible than its post. Changes are made on the post first
 * and then told as 'did' or 'undid' news. Threads have one level: a reply points to a top comment.
 */
import { cursorAt, type Page, pageAfter, pageBefore } from '../../kit/paging'
import { datedId } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { type Comment, without } from './comment'
import { type Post, Posts } from './posts'

interface Place {
  post: Post
  comment: Comment
}

const idOf = ({ id }: Comment) => id

const newestFirst = (comments: readonly Comment[]) => comments.toSorted((a, b) => (a.id < b.id ? 1 : -1))

/** What is written under posts. */
export class Comments {
  readonly #posts: Posts
  #lastAt = 0

  constructor(private readonly world: World) {
    this.#posts = world.part(Posts)
  }

  page(viewerId: string, postId: string, cursor?: string) {
    const post = this.#posts.seenBy(viewerId, postId)
    const top = newestFirst(post.comments.filter(each => each.parentId === undefined))
    return this.#views(post, pageAfter(top, cursor, idOf), viewerId)
  }

  /** Oldest first. */
  replies(viewerId: string, id: string, cursor = cursorAt('')) {
    const { post } = this.find(viewerId, id)
    // The thread goes in newest first, as pageBefore reads it from the far end to give the oldest
    // first. The id of a reply matches no parentId, so its list is empty.
    const thread = newestFirst(post.comments.filter(each => each.parentId === id))
    return this.#views(post, pageBefore(thread, cursor, idOf), viewerId)
  }

  find(viewerId: string, id: string): Place {
    const post = this.#posts.all.find(({ comments }) => comments.some(each => each.id === id))
    if (!post) throw new Refusal(404, 'comment_not_found')
    this.#posts.seenBy(viewerId, post.id)
    return { post, comment: post.comments.find(each => each.id === id)! }
  }

  write(post: Post, authorId: string, text: string, replyTo?: string): Comment {
    const target = post.comments.find(each => each.id === replyTo)
    if (replyTo !== undefined && !target) throw new Refusal(404, 'comment_removed')
    // Keeps ids in the order of writing even within one millisecond: three comments at 1000 get
    // 1000, 1001 and 1002.
    this.#lastAt = Math.max(this.#lastAt + 1, Date.now())
    // An answer to a reply takes over that reply's parentId, which is what keeps threads at one
    // level.
    const comment = {
      id: datedId(this.#lastAt),
      authorId,
      text,
      createdAt: Date.now(),
      likes: new Set<string>(),
      ...(target && { parentId: target.parentId ?? target.id }),
    }
    post.comments.push(comment)
    const deed = { byId: authorId, postId: post.id, commentId: comment.id }
    if (target) this.world.news.emit('did', { ...deed, type: 'COMMENT_REPLY', toId: target.authorId })
    // When the answered comment belongs to the post's author, the reply news above has already
    // told them, so they do not hear of it twice.
    if (target?.authorId !== post.authorId)
      this.world.news.emit('did', { ...deed, type: 'POST_COMMENT', toId: post.authorId })
    return comment
  }

  remove(memberId: string, id: string) {
    const { post, comment } = this.find(memberId, id)
    if (!this.#mayRemove(memberId, post, comment)) throw new Refusal(403, 'forbidden')
    // Keeps the old array, as without returns a new one. The difference between the two is what
    // went, replies included, and each of these gets its own news.
    const before = post.comments
    post.comments = without(before, each => each === comment)
    for (const { id: commentId } of before.filter(each => !post.comments.includes(each)))
      this.world.news.emit('undid', { postId: post.id, commentId })
    return { postId: post.id, parentId: comment.parentId ?? null, ...this.counts(post, comment) }
  }

  like(memberId: string, id: string, liked: boolean) {
    const { post, comment } = this.find(memberId, id)
    const { likes, authorId } = comment
    // A repeated like or unlike ends here, without news.
    if (liked === likes.has(memberId)) return likes.size
    if (liked) likes.add(memberId)
    else likes.delete(memberId)
    const deed = {
      type: 'COMMENT_LIKE',
      byId: memberId,
      toId: authorId,
      postId: post.id,
      commentId: id,
    } as const
    this.world.news.emit(liked ? 'did' : 'undid', deed)
    return likes.size
  }

  /**
   * For a top comment parentId is undefined and matches no id, so parentRepliesCount is null. For
   * a reply it counts the whole thread without the top comment.
   */
  counts({ comments }: Post, { parentId }: Comment) {
    const parentRepliesCount = comments.some(each => each.id === parentId)
      ? comments.filter(each => each.parentId === parentId).length
      : null
    return { postCommentsCount: comments.length, parentRepliesCount }
  }

  view(post: Post, comment: Comment, viewerId: string) {
    const { id, authorId, text, createdAt, parentId, likes } = comment
    const { members } = this.world
    return {
      id,
      postId: post.id,
      author: members.summary(members.get(authorId)),
      text,
      createdAt: new Date(createdAt).toISOString(),
      canDelete: this.#mayRemove(viewerId, post, comment),
      likesCount: likes.size,
      liked: likes.has(viewerId),
      ...(parentId === undefined
        ? { parentId: null, repliesCount: post.comments.filter(each => each.parentId === id).length }
        : { parentId }),
    }
  }

  /**
   * The writer may remove a comment, and so may the author of the post it stands under.
   */
  #mayRemove(memberId: string, post: Post, comment: Comment) {
    return [comment.authorId, post.authorId].includes(memberId)
  }

  #views(post: Post, page: Page<Comment>, viewerId: string) {
    return { ...page, items: page.items.map(each => this.view(post, each, viewerId)) }
  }
}
