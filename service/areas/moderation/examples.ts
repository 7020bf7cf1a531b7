import type { World } from '../../world'
import { Chats } from '../chats/chats'
import { Streams } from '../live/streams'
import { Posts } from '../posts/posts'
import { Highlights } from '../stories/highlights'
import { Stories } from '../stories/stories'
import { Cases } from './cases'
import type { TargetType } from './reports'
import { type Thing, thingsIn } from './things'

export interface Example {
  readonly targetType: TargetType
  readonly targetId: string
  readonly thing: Thing
}

/** Finds what this member could report next: something of this kind, by no staff, that is in no case yet. */
export function examplesFor(viewerId: string, world: World) {
  const things = thingsIn(world)
  const [chats, posts, streams] = [world.part(Chats), world.part(Posts), world.part(Streams)]
  const [stories, highlights, cases] = [world.part(Stories), world.part(Highlights), world.part(Cases)]
  const others = [...world.members.all].filter(({ id, role }) => id !== viewerId && role === 'USER')
  const friends = () => others.filter(({ id }) => world.relations.follows.has(viewerId, id))

  /** By type: the ids of what others have made, and in which conversation or stream each is found. */
  const ids: Record<TargetType, () => Iterable<[id: string, contextId?: string]>> = {
    USER: () => others.map(({ id }) => [id]),
    *MESSAGE() {
      for (const { id, messages } of chats.listOf(viewerId))
        for (const each of messages.slice(-100).reverse()) if (!each.deletedAt) yield [each.id, id]
    },
    *STORY() {
      for (const { id } of friends()) for (const each of stories.of(viewerId, id)) yield [each.id]
    },
    *STORY_HIGHLIGHT() {
      for (const { id } of friends()) for (const each of highlights.of(viewerId, id)) yield [each.id]
    },
    LIVE_STREAM: () => streams.openTo(viewerId).map(({ id }) => [id]),
    LIVE_CHAT_MESSAGE: () => [],
    POST: () => posts.openTo(viewerId).map(({ id }) => [id]),
    *COMMENT() {
      for (const { id, comments } of posts.openTo(viewerId)) for (const each of comments) yield [each.id, id]
    },
  }

  return function next(targetType: TargetType, fits: (thing: Thing) => boolean = () => true): Example {
    if (targetType === 'LIVE_CHAT_MESSAGE') {
      const thing = longGone(others[0]!.id, { text: 'Покажи лицо или проваливай из эфира' })
      return { targetType, targetId: crypto.randomUUID(), thing }
    }
    let spare: Example | undefined
    for (const [targetId, contextId] of ids[targetType]()) {
      const thing = things[targetType](viewerId, targetId, contextId)
      const { authorId } = thing
      const isByStaff = world.members.get(authorId).role !== 'USER'
      if (authorId === viewerId || isByStaff || cases.about(targetId).length > 0 || !fits(thing)) continue
      const found = { targetType, targetId, thing }
      // Each example is by somebody else, as long as there is anybody.
      if (cases.about(authorId).length === 0) return found
      spare ??= found
    }
    if (spare) return spare
    throw new Error(`There is no ${targetType} left to report`)
  }
}

/** A thing that nobody can see any more, as the chat of a stream that is over: there is nothing to take away. */
export const longGone = (authorId: string, snapshot: object): Thing => ({
  ...{ authorId, snapshot, mediaIds: [] },
  remove: () => () => {},
})
