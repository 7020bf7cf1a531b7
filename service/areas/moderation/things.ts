/*
 * Finds a reported thing of any kind and wraps it in one common shape: its author, a snapshot, its
 * media and a way to remove it. The snapshot is built when the thing is found, while `remove` may
 * run much later and so looks again at the present state for most kinds. What undoes a removal
 * lives only in the function that `remove` returns, so the caller has to keep that.
 */
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Chats, type Message } from '../chats/chats'
import { LiveChat } from '../live/live_chat'
import { Streams } from '../live/streams'
import { Comments } from '../posts/comments'
import { Posts } from '../posts/posts'
import { Highlights } from '../stories/highlights'
import { Stories } from '../stories/stories'
import type { TargetType } from './reports'

/** What somebody reports, as it is at that moment. */
export interface Thing {
  readonly authorId: string
  readonly snapshot: object
  readonly mediaIds: readonly string[]
  /** Removes the thing as if its author had; refuses once it is gone. Returns what undoes this, if anything can. */
  remove(): (() => void) | undefined
}

/** The thing with this id, as far as the viewer can see it. */
export type Find = (viewerId: string, id: string, contextId?: string) => Thing

const linesBefore = 8

export function thingsIn(world: World): Readonly<Record<TargetType, Find>> {
  const { members } = world
  const [posts, comments, chats] = [world.part(Posts), world.part(Comments), world.part(Chats)]
  const [stories, highlights] = [world.part(Stories), world.part(Highlights)]
  const [streams, liveChat] = [world.part(Streams), world.part(LiveChat)]

  return {
    // The viewer plays no part here: members are looked up by id alone.
    USER(_, id) {
      const member = members.get(id)
      const { displayName, username, bio, avatarId } = member
      return {
        authorId: member.id,
        snapshot: { displayName, username, bio },
        mediaIds: avatarId ? [avatarId] : [],
        remove() {
          // The result is not used; the lookup is there for the refusal that `remove` owes once
          // the member is gone.
          members.get(id)
          // If avatar A and the bio are taken away and the member then sets avatar B, undoing this
          // keeps B and brings back only the bio.
          world.change(member, { avatarId: null, bio: null })
          // What the member has put there since stays.
          return () => world.change(member, { avatarId: member.avatarId ?? avatarId, bio: member.bio ?? bio })
        },
      }
    },

    // `contextId` is the conversation, since a message is looked up within one; the other kinds do
    // without it.
    MESSAGE(viewerId, id, contextId = '') {
      const conversation = chats.of(viewerId, contextId)
      const message = chats.message(conversation, id)
      // A deleted message can still be found in its conversation, so finding it is not proof
      // enough.
      if (message.deletedAt) throw new Refusal(404, 'not_found')
      const place = conversation.messages.lastIndexOf(message)
      // At place 20 this takes messages 12 to 19, at place 3 the first three. Without `Math.max`
      // the start would be -5, which `slice` counts from the end.
      const before = conversation.messages.slice(Math.max(0, place - linesBefore), place)
      return {
        authorId: message.senderId,
        snapshot: { message: lineOf(message), context: before.map(lineOf) },
        mediaIds: message.photoId ? [message.photoId] : [],
        remove() {
          // Looked up again, since the sender may have deleted the message after it was reported.
          const last = chats.message(conversation, id)
          if (last.deletedAt) throw new Refusal(404, 'not_found')
          chats.delete(conversation, last.senderId, id)
          return () => chats.restore(conversation, last)
        },
      }
    },

    STORY(viewerId, id) {
      const story = stories.find(viewerId, id)
      const { authorId, caption, mediaId } = story
      return {
        authorId,
        snapshot: { caption },
        mediaIds: [mediaId],
        remove() {
          stories.delete(authorId, id)
          return () => stories.restore(story)
        },
      }
    },

    STORY_HIGHLIGHT(viewerId, id) {
      const highlight = highlights.seenBy(viewerId, id)
      // Read before anything is deleted, because undoing needs the stories along with the
      // highlight.
      const kept = stories.keptIn(id)
      return {
        authorId: highlight.ownerId,
        snapshot: { title: highlight.title },
        mediaIds: kept.map(each => each.mediaId),
        remove() {
          highlights.delete(highlight.ownerId, id)
          return () => highlights.restore(highlight, kept)
        },
      }
    },

    LIVE_STREAM(viewerId, id) {
      const stream = streams.knownTo(viewerId, id)
      return {
        authorId: stream.hostId,
        snapshot: { title: stream.title },
        mediaIds: stream.previewId ? [stream.previewId] : [],
        remove() {
          // A stream that has ended cannot be resumed, so there is nothing to hand back for
          // undoing.
          streams.end(stream)
          return undefined
        },
      }
    },

    LIVE_CHAT_MESSAGE(viewerId, id) {
      const { stream, line } = liveChat.find(viewerId, id)
      return {
        authorId: line.authorId,
        snapshot: { text: line.text },
        mediaIds: [],
        remove() {
          // Looked up as the host, not as the reporter, and only for the refusal if the line is
          // gone.
          liveChat.find(stream.hostId, id)
          liveChat.remove(stream, line)
          return () => liveChat.restore(stream, line)
        },
      }
    },

    POST(viewerId, id) {
      const post = posts.seenBy(viewerId, id)
      return {
        authorId: post.authorId,
        snapshot: { caption: post.caption },
        mediaIds: post.mediaIds,
        remove() {
          // The post is looked up afresh in its author's name, while undoing puts back the one
          // found at first.
          posts.remove(posts.ownedBy(post.authorId, id))
          return () => posts.add(post)
        },
      }
    },

    COMMENT(viewerId, id) {
      const { post, comment } = comments.find(viewerId, id)
      return {
        authorId: comment.authorId,
        snapshot: { text: comment.text, postCaption: post.caption },
        mediaIds: [],
        remove() {
          // Removing one comment may take others with it, so the lost ones are found by
          // comparison: [a, b, c] before and [a, c] after give [b]. This needs `comments.remove`
          // to give the post a new array; if it changed the old one in place, `before` would
          // shrink too and nothing could be restored. Restored comments go to the end of the list.
          const before = post.comments
          comments.remove(post.authorId, id)
          const gone = before.filter(each => !post.comments.includes(each))
          return () => void post.comments.push(...gone)
        },
      }
    },
  }
}

/**
 * A photo or GIF settles the kind first, then deletion, and only then the message's own kind.
 * Deleted messages do get here, as part of the context.
 */
function lineOf({ senderId, kind = 'TEXT', text, photoId, gifId, deletedAt }: Message) {
  return { senderId, kind: photoId || gifId ? 'MEDIA' : deletedAt ? 'DELETED' : kind, text: text ?? null }
}
