/*
 * Builds one conversation with a chosen friend in which photos, posts, streams, stories, gifs,
 * calls and replies all occur, next to ids that lead nowhere. The messages are written in order
 * through say, which dates each by how many came before and returns its id for later replies. Some
 * things are taken from the world as it stands, and two are added to it: a finished stream and an
 * old story. So the posts, streams and stories must be in the world before this runs.
 */
import type { Beginning } from '../../area'
import { idEpoch } from '../../kit/first_content'
import { datedId } from '../../kit/random'
import type { World } from '../../world'
import { Streams } from '../live/streams'
import { Posts } from '../posts/posts'
import { Stories } from '../stories/stories'
import { type Conversation, callStatuses, kindOf, type Message, type MessageContent } from './chats'

const minute = 60_000
const day = 24 * 60 * minute
const age = 2.5 * day

/** A conversation with the host that shows everything a message can hold, also after that thing is gone. */
export function conversationOfAllKinds(beginning: Beginning, world: World): Conversation {
  const { host, friends, chance, album } = beginning
  // The friend must be among those given; without one the first use of peer.id throws.
  const peer = friends.find(each => each.username === 'sofiko')!
  const messages: Message[] = []
  // Appends one message, a minute after the one before, and returns its id. The order of the calls
  // below is therefore the order of the conversation.
  const say = (senderId: string, content: MessageContent): string => {
    const sinceFirst = messages.length * minute
    const id = datedId(idEpoch - age + sinceFirst, chance)
    const at = (Date.now() - age + sinceFirst) * 1000
    const kind = kindOf(content)
    // The content is spread last, so a kind it names itself wins over the one from kindOf. The
    // reply to a missing story below relies on this.
    messages.push({ id, senderId, clientMessageId: id, createdAt: at, updatedAt: at, kind, ...content })
    return id
  }
  // The same content from each side, the peer first: index 0 of the result is the peer's message.
  const both = (content: MessageContent) => [peer.id, host.id].map(each => say(each, content))
  // A fresh id that nothing bears takes the place of a thing that was removed.
  const gone = () => chance.uuid()

  const posts = world.part(Posts)
  const streams = world.part(Streams)
  const stories = world.part(Stories)
  const [post] = posts.of(peer.id)
  const [onAir] = streams.openTo(host.id)
  // A copy of the running stream under its own id, ended a day ago. The running one stays as it is
  // and is shown too.
  const over = { ...onAir!, id: datedId(idEpoch - day, chance), previewId: null, endedAt: Date.now() - day }
  streams.add(over)
  const [story] = stories.of(host.id, peer.id)
  const expired = stories.add({
    id: datedId(idEpoch - 2 * day, chance),
    authorId: host.id,
    mediaId: album.photo()?.mediaId ?? '',
    caption: null,
    tagIds: [],
    createdAt: Date.now() - 2 * day,
  })

  const words = say(peer.id, { text: 'Смотри, тут всё, что можно отправить 🙂' })
  say(host.id, { text: 'And everything that can be answered', replyToId: words })
  const photos = album.narrowAndWide().flatMap(photoId => both({ photoId }))
  const shared = both({ postId: post!.id, text: 'Похоже на наше море' })
  both({ postId: gone() })
  const lives = both({ liveId: onAir!.id })
  both({ liveId: over.id, text: 'Missed it' })
  both({ liveId: gone() })
  const answers = [
    say(host.id, { storyId: story!.id, text: 'Where is that?' }),
    say(peer.id, { storyId: expired.id, text: 'Жаль, что только на день' }),
    say(host.id, { kind: 'STORY_REPLY', storyId: gone(), text: 'Where did it go?' }),
  ]
  const [gif] = both({ gifId: 'accordion' })
  // Each status comes twice, once from each caller, and audio and video take turns by status. A
  // call that ended lasts 4503 seconds, 1:15:03, long enough to need hours; the others carry no
  // duration at all.
  for (const [place, status] of callStatuses.entries())
    for (const callerId of [peer.id, host.id]) {
      const kind = place % 2 ? ('VIDEO' as const) : ('AUDIO' as const)
      const durationSeconds = status === 'ENDED' ? 4503 : undefined
      const record = { callId: gone(), kind, status, callerId, ...(durationSeconds && { durationSeconds }) }
      say(callerId, { record })
    }
  // One message of each sort to reply to, and last an id that belongs to no message.
  const replied = [photos[0]!, shared[0]!, lives[0]!, answers[0]!, gif!, gone()]
  for (const replyToId of replied) both({ replyToId, text: 'Про это' })

  // Both have read up to the last message, so nothing is unread. Each gets a reader object of its
  // own, since one shared object would change for both.
  const { id } = messages.at(-1)!
  const reader = { unreadCount: 0, unreadRevision: 0, lastReadId: id }
  return {
    id: chance.uuid(),
    messages,
    readers: new Map([host.id, peer.id].map(each => [each, { ...reader }])),
  }
}
