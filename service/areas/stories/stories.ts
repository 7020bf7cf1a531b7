/*
 * Keeps stories in memory and decides who may see, mark, comment on or delete them. A story enters
 * #all through add and stays there for its day, or as long as a highlight holds it;
 * removeForgotten then moves it to #past, where inChat still finds it. The methods that take a
 * story's id pass through find or inChat before they read or change it. Ended stories are also
 * left out by the clock, so results do not depend on how often removeForgotten is called. Removals
 * are announced as 'undid' on the world's news.
 */
import { type Page, pageAfter } from '../../kit/paging'
import { datedId } from '../../kit/random'
import { ifThere, Refusal } from '../../kit/refusal'
import type { World } from '../../world'

export interface StoryComment {
  /** The app that sends a comment makes its id. */
  readonly id: string
  readonly authorId: string
  readonly text: string
}

export interface Story {
  id: string
  authorId: string
  mediaId: string
  caption: string | null
  tagIds: string[]
  /** Who has seen it, and when. */
  views: Map<string, number>
  /** In the order in which they came. */
  comments: StoryComment[]
  /** The highlights that keep it when its day is over. */
  highlightIds: string[]
  createdAt: number
  expiresAt: number
}

/**
 * Four fields must be given. Any other field of a story may be given too and then replaces the
 * default that add would set.
 */
export type NewStory = Pick<Story, 'authorId' | 'mediaId' | 'caption' | 'tagIds'> & Partial<Story>

export const day = 24 * 3600 * 1000

export class Stories {
  /** The oldest first. */
  #all: Story[] = []
  /** Stories whose day is over, kept for the chats that still show them. */
  #past: Story[] = []
  /**
   * The last stamp that add handed out. Two stories added in the same millisecond, say 1000, get
   * 1000 and 1001, so their order stays clear.
   */
  #last = 0
  /** Also of deleted comments: an app that sends one again does not bring it back. */
  readonly #commentIds = new Set<string>()

  constructor(private readonly world: World) {
    world.news.on('leaving', ({ id }) => this.#forget(id))
  }

  /**
   * Stores a story without telling anybody; publish is the way that also notifies the tagged
   * members. The given fields are spread last, so a caller's id, views or expiresAt win over the
   * defaults.
   */
  add(fields: NewStory): Story {
    this.#last = Math.max(this.#last + 1, Date.now())
    const createdAt = fields.createdAt ?? this.#last
    const story = {
      id: datedId(createdAt),
      views: new Map(),
      comments: [],
      highlightIds: [],
      createdAt,
      expiresAt: createdAt + day,
      ...fields,
    }
    this.#put(story)
    const { id, mediaId } = story
    // Asks inChat and not find, so that the picture stays visible in chats after the story's day
    // is over.
    this.world.storage.showOnlyTo(mediaId, viewerId => ifThere(() => this.inChat(viewerId, id)) !== null)
    return story
  }

  #put(story: Story) {
    this.#all.push(story)
    // Sorted on each insert because createdAt may be given or a restored story may be older than
    // the rest. The methods that promise the oldest first rely on this order.
    this.#all.sort((a, b) => a.createdAt - b.createdAt)
  }

  /** Brings back a story that was taken away. */
  restore(story: Story) {
    // Compares by identity, so it needs the very object that was taken away. Restoring a story
    // that is still listed changes nothing.
    this.#past = this.#past.filter(each => each !== story)
    if (!this.#all.includes(story)) this.#put(story)
  }

  publish(fields: NewStory): Story {
    const story = this.add(fields)
    // Told only once the story is stored, so that a listener can already look it up by its id.
    for (const toId of story.tagIds)
      this.world.news.emit('did', { type: 'STORY_TAG', byId: story.authorId, toId, storyId: story.id })
    return story
  }

  /**
   * Drops the member's own stories from both lists first, then their tags, views and comments from
   * the stories still listed, because #summary looks members up by these ids.
   */
  #forget(memberId: string) {
    this.#all = this.#all.filter(each => each.authorId !== memberId)
    this.#past = this.#past.filter(each => each.authorId !== memberId)
    for (const story of this.#all) {
      story.tagIds = story.tagIds.filter(each => each !== memberId)
      story.views.delete(memberId)
      story.comments = story.comments.filter(each => each.authorId !== memberId)
    }
  }

  /** Refuses an author whom the viewer may not see. */
  authorSeenBy(viewerId: string, authorId: string) {
    const { members, relations } = this.world
    const author = members.find(authorId)
    // A block gives the same answer as an unknown author, and is tested before privacy, so a
    // blocked viewer does not learn that the account exists.
    if (!author || relations.isBlocked(viewerId, author.id)) throw new Refusal(404, 'not_found')
    if (!relations.canSee(viewerId, author)) throw new Refusal(403, 'private_account')
    return author
  }

  /** The author's stories that still last, the oldest first. */
  of(viewerId: string, authorId: string) {
    const { id } = this.authorSeenBy(viewerId, authorId)
    // A highlight does not prolong a story here: once expiresAt is reached it is left out, though
    // find still returns it.
    return this.#all.filter(each => each.authorId === id && each.expiresAt > Date.now())
  }

  /** What a highlight keeps, the oldest first. */
  keptIn(highlightId: string) {
    // Checks neither the viewer nor the time; whoever calls it has to settle who may look.
    return this.#all.filter(each => each.highlightIds.includes(highlightId))
  }

  /** Removes the stories whose day is over and that stand in no highlight. */
  removeForgotten() {
    for (const story of this.#all)
      if (story.expiresAt <= Date.now() && story.highlightIds.length === 0) {
        // Goes to #past before #remove announces the removal, so that inChat finds the story at
        // any moment. #remove replaces the array instead of cutting it, which lets this loop go on
        // over the old one undisturbed.
        this.#past.push(story)
        this.#remove(story)
      }
  }

  /** The story that a chat shows, also when its day is over: only its author takes it out of there. */
  inChat(readerId: string, id: string): Story {
    const story = [...this.#all, ...this.#past].find(each => each.id === id)
    if (!story || !this.world.relations.canSee(readerId, this.world.members.get(story.authorId)))
      throw new Refusal(404, 'not_found')
    return story
  }

  find(viewerId: string, id: string): Story {
    const story = this.#all.find(each => each.id === id)
    const author = story && this.world.members.get(story.authorId)
    // At exactly expiresAt the day is over, unless a highlight keeps the story. Ended, unknown and
    // hidden stories all get the same 404.
    const isThere = story && (story.expiresAt > Date.now() || story.highlightIds.length > 0)
    if (!isThere || !author || !this.world.relations.canSee(viewerId, author))
      throw new Refusal(404, 'not_found')
    return story
  }

  ownedBy(memberId: string, id: string): Story {
    // Going through find first means that whoever may not see the story gets 404; 403 is for those
    // who see it but did not make it.
    const story = this.find(memberId, id)
    if (story.authorId !== memberId) throw new Refusal(403, 'forbidden')
    return story
  }

  /** Each member counts once, the author never. */
  view(viewerId: string, id: string) {
    const { authorId, views } = this.find(viewerId, id)
    // Keeps the time of the first view; looking again does not move a viewer up the list.
    if (authorId !== viewerId && !views.has(viewerId)) views.set(viewerId, Date.now())
  }

  delete(memberId: string, id: string) {
    // Uses inChat so that an author can also delete a story whose day is over. It sits in one of
    // the two lists, and filtering the other changes nothing.
    const story = this.inChat(memberId, id)
    if (story.authorId !== memberId) throw new Refusal(403, 'forbidden')
    this.#past = this.#past.filter(each => each !== story)
    this.#remove(story)
  }

  /** The latest first. */
  viewers(memberId: string, id: string, cursor?: string) {
    const views = [...this.ownedBy(memberId, id).views].map(([userId, viewedAt]) => ({
      userId,
      viewedAt: new Date(viewedAt).toISOString(),
    }))
    // ISO times have a fixed width, so comparing them as text compares them in time. The user id
    // settles equal times, which makes each key unique and fit to be a cursor.
    const keyOf = (view: (typeof views)[number]) => `${view.viewedAt} ${view.userId}`
    const sorted = views.sort((a, b) => (keyOf(a) < keyOf(b) ? 1 : -1))
    return this.#withMembers(pageAfter(sorted, cursor, keyOf), ({ userId, viewedAt }) => ({
      user: this.#summary(userId),
      viewedAt,
    }))
  }

  /** The newest first. */
  comments(viewerId: string, id: string, cursor?: string) {
    const { comments } = this.find(viewerId, id)
    // Padded so that text order equals number order: place 10 becomes 000000010 and sorts after
    // 000000009, while a bare "10" would sort before "9".
    const placed = comments.map((comment, place) => ({ comment, key: String(place).padStart(9, '0') }))
    // The reversal touches only the fresh array made by map, not the story's own comments.
    const page = pageAfter(placed.reverse(), cursor, ({ key }) => key)
    return this.#withMembers(page, ({ comment: { id, authorId, text } }) => ({
      id,
      author: this.#summary(authorId),
      text,
    }))
  }

  comment(id: string, comment: StoryComment) {
    const { comments } = this.find(comment.authorId, id)
    // A repeated id is passed over in silence, so an app can safely send again. Ids count across
    // all stories, and one is noted only after find has let the author through.
    if (this.#commentIds.has(comment.id)) return
    this.#commentIds.add(comment.id)
    comments.push(comment)
  }

  deleteComment(memberId: string, id: string, commentId: string) {
    const story = this.find(memberId, id)
    const comment = story.comments.find(each => each.id === commentId)
    if (!comment) throw new Refusal(404, 'not_found')
    // Both the story's author and the comment's author may delete it. Its id stays in #commentIds.
    if (![story.authorId, comment.authorId].includes(memberId)) throw new Refusal(403, 'forbidden')
    story.comments = story.comments.filter(each => each !== comment)
  }

  /**
   * The story as one viewer gets it. It checks no access, so the story must come from a method
   * that does. The count of views and the highlights are added for the author alone.
   */
  record(story: Story, viewerId: string) {
    const { id, authorId, mediaId, caption, tagIds, views, highlightIds, createdAt, expiresAt } = story
    const isOwn = authorId === viewerId
    return {
      id,
      author: this.#summary(authorId),
      media: this.world.storage.record(mediaId),
      caption,
      tags: tagIds.map(each => this.#summary(each)),
      seen: isOwn || views.has(viewerId),
      createdAt: new Date(createdAt).toISOString(),
      expiresAt: new Date(expiresAt).toISOString(),
      isOwn,
      ...(isOwn && { viewsCount: views.size, highlightIds }),
    }
  }

  /** One entry for each author: oneself, then those with something new, then the rest; the latest first. */
  tray(memberId: string) {
    const { relations } = this.world
    const shown = this.#all.filter(
      ({ authorId, expiresAt }) =>
        expiresAt > Date.now() && (authorId === memberId || relations.follows.has(memberId, authorId)),
    )
    return [...new Set(shown.map(each => each.authorId))]
      .map(authorId => {
        const stories = shown.filter(each => each.authorId === authorId)
        const hasUnseen = authorId !== memberId && stories.some(each => !each.views.has(memberId))
        const lastStoryAt = new Date(Math.max(...stories.map(each => each.createdAt))).toISOString()
        // Rank 2 is oneself, 1 an author with something unseen, 0 the rest. The key puts rank
        // before time, so "1 2025-01-01…" comes ahead of "0 2025-06-01…" in the descending sort.
        // The route uses the same key as its cursor.
        const rank = authorId === memberId ? 2 : Number(hasUnseen)
        return {
          authorId,
          storiesCount: stories.length,
          hasUnseen,
          lastStoryAt,
          key: `${rank} ${lastStoryAt} ${authorId}`,
        }
      })
      .sort((a, b) => (a.key < b.key ? 1 : -1))
  }

  #summary(id: string) {
    const { members } = this.world
    return members.summary(members.get(id))
  }

  /**
   * Turns only the items of the cut page into their answers and passes the cursor on untouched.
   */
  #withMembers<T, U>({ items, nextCursor }: Page<T>, view: (item: T) => U): Page<U> {
    return { items: items.map(view), nextCursor }
  }

  #remove(story: Story) {
    // Taken out before the news goes out, so listeners no longer find it in #all.
    this.#all = this.#all.filter(each => each !== story)
    this.world.news.emit('undid', { storyId: story.id })
  }
}
