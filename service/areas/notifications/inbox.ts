import { EventEmitter } from 'node:events'
import { datedId } from '../../kit/random'
import type { Deed, World } from '../../world'
import { Posts } from '../posts/posts'

type Type = Deed['type'] | 'MESSAGE' | 'SYSTEM' | 'SUBSCRIPTION'

/** What an entry of each type is about. */
export const subjects: Record<
  Type,
  'conversation' | 'post' | 'comment' | 'story' | 'member' | 'request' | 'notice' | 'subscription'
> = {
  MESSAGE: 'conversation',
  POST_LIKE: 'post',
  COMMENT_LIKE: 'comment',
  SYSTEM: 'notice',
  SUBSCRIPTION: 'subscription',
  POST_COMMENT: 'comment',
  COMMENT_REPLY: 'comment',
  POST_TAG: 'post',
  STORY_TAG: 'story',
  FOLLOW: 'member',
  FOLLOW_REQUEST: 'request',
  FOLLOW_ACCEPTED: 'member',
}

export const types = Object.keys(subjects) as readonly Type[]

/** Each type has its own part of this. */
export interface Subject {
  postId?: string
  commentId?: string
  storyId?: string
  conversationId?: string
  subscription?: { months: 1 | 12; expiresAt: string; gift: boolean }
  notice?: { kind: string } & Record<string, unknown>
}

export interface Entry extends Subject {
  id: string
  type: Type
  /** Who did it, the latest first. */
  actorIds: string[]
  read: boolean
  /** It grows with each change that brings the entry to the top. */
  at: number
}

export type NewEntry = Omit<Entry, 'id' | 'read' | 'at'> & Partial<Entry>

/** So many of those who like the same thing are named. */
const mostNamed = 3

/** What happened to each member: entries come with what others do, and go when it is taken back. */
export class Inbox {
  readonly news = new EventEmitter<{ entry: [memberId: string, entry: Entry] }>()
  readonly #entries = new Map<string, Entry[]>()
  #first: (() => void) | undefined
  #last = 0

  constructor(private readonly world: World) {
    world.news.on('did', deed => this.#hear(deed))
    world.news.on('undid', deed => this.#takeBack(deed))
    world.news.on('blocked', (one, other) => {
      this.#forgetActor(one, other)
      this.#forgetActor(other, one)
    })
    world.news.on('leaving', ({ id }) => {
      this.#entries.delete(id)
      for (const memberId of this.#entries.keys()) this.#forgetActor(memberId, id)
    })
  }

  /** The first entries speak of what all areas begin with, so they are made when somebody asks. */
  beginWith(make: () => void) {
    this.#first = make
  }

  /** The latest first. */
  of(memberId: string): Entry[] {
    const first = this.#first
    this.#first = undefined
    first?.()
    return this.#entries.get(memberId) ?? []
  }

  add(memberId: string, entry: NewEntry): Entry {
    this.#last = Math.max(this.#last + 1, Date.now())
    const added = { id: datedId(this.#last), read: false, at: this.#last, ...entry }
    this.#put(memberId, [added, ...this.of(memberId)])
    return added
  }

  /** Tells a member what was decided about them, or about something of theirs. */
  notify(memberId: string, notice: NonNullable<Entry['notice']>) {
    if (!this.world.members.find(memberId)) return
    this.tellOf(memberId, this.add(memberId, { type: 'SYSTEM', actorIds: [], notice }))
  }

  unread(memberId: string) {
    return this.of(memberId).filter(each => !each.read).length
  }

  readAll(memberId: string) {
    if (this.unread(memberId) === 0) return
    for (const each of this.of(memberId)) each.read = true
    this.#tellOfChange(memberId)
  }

  tellOf(memberId: string, entry: Entry) {
    const payload = { notification: this.view(entry), unread: this.unread(memberId) }
    this.world.realtime.emit(memberId, 'notification:inbox_v3_received', payload)
    this.news.emit('entry', memberId, entry)
  }

  view({ id, type, actorIds, read, at, postId, ...subject }: Entry) {
    const { members, storage } = this.world
    const actors = actorIds.flatMap(each => members.find(each) ?? [])
    const mediaId = postId && this.world.part(Posts).find(postId)?.mediaIds[0]
    return {
      id,
      type,
      actors: actors.slice(0, mostNamed).map(each => members.summary(each)),
      othersCount: Math.max(0, actors.length - mostNamed),
      read,
      createdAt: new Date(at).toISOString(),
      ...(postId && {
        post: { id: postId, ...(mediaId && { thumbnailUrl: storage.thumbnailAddress(mediaId) }) },
      }),
      ...subject,
    }
  }

  #put(memberId: string, entries: Entry[]) {
    this.#entries.set(
      memberId,
      entries.sort((a, b) => b.at - a.at),
    )
  }

  #hear({ byId, toId, type, ...subject }: Deed) {
    if (byId === toId || this.world.relations.isBlocked(byId, toId)) return
    const isGathered = type === 'POST_LIKE' || type === 'COMMENT_LIKE'
    const known = this.of(toId).find(each => each.type === type && isAbout(each, subject))
    // Who takes a heart back and gives it again is no news.
    if (known?.actorIds.includes(byId)) return
    const gathered = isGathered ? known : undefined
    if (gathered) this.#remove(toId, gathered)
    // The entry keeps its id: phones put its notification in the place of the last one.
    const entry = { ...(gathered && { id: gathered.id }), type, ...subject }
    this.tellOf(toId, this.add(toId, { ...entry, actorIds: [byId, ...(gathered?.actorIds ?? [])] }))
  }

  #takeBack({ toId, byId, type, ...subject }: Partial<Deed>) {
    const concerned = toId === undefined ? [...this.#entries.keys()] : [toId]
    for (const memberId of concerned) {
      const gone = this.of(memberId).filter(
        each =>
          (type === undefined || each.type === type) &&
          (byId === undefined || each.actorIds.includes(byId)) &&
          isAbout(each, subject),
      )
      for (const each of gone) this.#withdraw(memberId, each, byId)
      if (gone.length > 0) this.#tellOfChange(memberId)
    }
  }

  #forgetActor(memberId: string, actorId: string) {
    const concerned = (this.#entries.get(memberId) ?? []).filter(each => each.actorIds.includes(actorId))
    for (const each of concerned) this.#withdraw(memberId, each, actorId)
    if (concerned.length > 0) this.#tellOfChange(memberId)
  }

  /** An entry goes with the last member who did what it tells of. */
  #withdraw(memberId: string, entry: Entry, actorId?: string) {
    entry.actorIds = actorId === undefined ? [] : entry.actorIds.filter(each => each !== actorId)
    if (entry.actorIds.length === 0) this.#remove(memberId, entry)
  }

  #remove(memberId: string, entry: Entry) {
    this.#put(
      memberId,
      this.of(memberId).filter(each => each !== entry),
    )
  }

  #tellOfChange(memberId: string) {
    this.world.realtime.emit(memberId, 'notification:inbox_v3_changed', { unread: this.unread(memberId) })
  }
}

/** Whether an entry is about this post, this comment, this story: whatever is named. */
const isAbout = (entry: Entry, subject: Subject) =>
  Object.entries(subject).every(([name, value]) => entry[name as keyof Subject] === value)
