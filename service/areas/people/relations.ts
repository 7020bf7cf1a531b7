/*
 * Keeps who follows, asks, blocks and visits whom as four sets of directed links, and turns
 * changes into events. Each change alters the links before it tells the phones of both sides, so
 * that whoever looks again finds the new state. A repeated call that changes nothing sends
 * nothing. The constructor listens to the world's news as well, to let waiting requests through
 * and to drop the links of members who leave.
 */
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Links } from './links'
import type { Member } from './members'

const followingLimit = 7500

/** Follows, requests and blocks between members, and the news of them. */
export class Relations {
  /**
   * Each leads from the one who follows to the one who is followed.
   */
  readonly follows = new Links()
  /** Each leads from the one who wants to follow to the one who is asked. */
  readonly requests = new Links()
  /**
   * Each leads from the one who blocks, and each direction is a block of its own.
   */
  readonly blocks = new Links()
  readonly visits = new Links()

  constructor(private readonly world: World) {
    world.news.on('changed', ({ id, isPrivate }, before) => {
      if (before.isPrivate && !isPrivate) this.#approveAll(id)
    })
    world.news.on('leaving', ({ id }) => {
      for (const links of [this.follows, this.requests, this.blocks, this.visits]) links.forget(id)
    })
  }

  isBlocked(one: string, other: string) {
    return this.blocks.has(one, other) || this.blocks.has(other, one)
  }

  canSee(viewerId: string, member: Member) {
    if (viewerId === member.id) return true
    return (
      !this.isBlocked(viewerId, member.id) && (!member.isPrivate || this.follows.has(viewerId, member.id))
    )
  }

  between(viewerId: string, id: string) {
    const isAsked = this.requests.has(viewerId, id)
    return {
      follow: this.follows.has(viewerId, id) ? 'following' : isAsked ? 'requested' : 'none',
      followsYou: this.follows.has(id, viewerId),
      blockedByYou: this.blocks.has(viewerId, id),
    }
  }

  /**
   * Both sides hear of every change, each on all their phones. The one who acted learns from their answer, but
   * their other phones have only this.
   */
  #tell(actorId: string, otherId: string, news = 'relationship:changed') {
    this.world.realtime.emit(otherId, news)
    this.world.realtime.emit(actorId, 'relationship:changed')
  }

  follow(id: string, other: Member) {
    if (this.follows.has(id, other.id)) return 'following'
    if (this.requests.has(id, other.id)) return 'requested'
    // Comes after the two checks above, so a repeated call at the limit still gets its answer.
    // With 7499 followed the next one passes, with 7500 it is refused.
    if (this.follows.countFrom(id) >= followingLimit)
      throw new Refusal(409, 'following_limit', { limit: followingLimit })
    const links = other.isPrivate ? this.requests : this.follows
    links.add(id, other.id)
    this.#tell(id, other.id, other.isPrivate ? 'follow:requested' : 'follow:received')
    const type = other.isPrivate ? 'FOLLOW_REQUEST' : 'FOLLOW'
    this.world.news.emit('did', { type, byId: id, toId: other.id })
    return other.isPrivate ? 'requested' : 'following'
  }

  /** Also takes back a request to follow. */
  unfollow(id: string, otherId: string) {
    // Both removals must run, so they are kept apart from the condition, where || would skip the
    // second.
    const wasFollowing = this.follows.remove(id, otherId)
    const wasAsking = this.requests.remove(id, otherId)
    if (wasFollowing || wasAsking) this.#tell(id, otherId)
    if (wasFollowing) this.world.news.emit('undid', { type: 'FOLLOW', byId: id, toId: otherId })
    if (wasAsking) this.#answered(id, otherId)
  }

  /**
   * Takes back the news of a request once it is approved, declined or withdrawn. The asker stays
   * byId, whoever acted.
   */
  #answered(askerId: string, id: string) {
    this.world.news.emit('undid', { type: 'FOLLOW_REQUEST', byId: askerId, toId: id })
  }

  removeFollower(id: string, followerId: string) {
    if (!this.follows.remove(followerId, id)) return
    this.#tell(id, followerId)
    this.world.news.emit('undid', { type: 'FOLLOW', byId: followerId, toId: id })
  }

  approve(id: string, askerId: string) {
    // Without a waiting request nothing happens, so nobody can be made a follower who did not ask.
    if (!this.requests.remove(askerId, id)) return
    this.follows.add(askerId, id)
    this.#tell(id, askerId, 'follow:approved')
    this.#answered(askerId, id)
    this.world.news.emit('did', { type: 'FOLLOW_ACCEPTED', byId: id, toId: askerId })
  }

  decline(id: string, askerId: string) {
    if (!this.requests.remove(askerId, id)) return
    this.#tell(id, askerId)
    this.#answered(askerId, id)
  }

  /** When an account becomes public, all who still wait may follow it. */
  #approveAll(id: string) {
    // The list has the latest first; reversed, those who have waited longest are approved first.
    for (const [askerId] of this.requests.to(id).reverse()) this.approve(id, askerId)
  }

  block(id: string, otherId: string) {
    if (!this.blocks.add(id, otherId)) return
    // Goes in both directions, for either may have followed or asked. No undid news is sent for
    // these; the blocked news stands for them.
    for (const links of [this.follows, this.requests]) {
      links.remove(id, otherId)
      links.remove(otherId, id)
    }
    this.world.news.emit('blocked', id, otherId)
    this.#tell(id, otherId)
  }

  unblock(id: string, otherId: string) {
    if (this.blocks.remove(id, otherId)) this.#tell(id, otherId)
  }
}
