/*
 * Supplies sample views of everything that can be shared, answered or quoted in a message. The
 * samples at the top feed the default export, where each entry is one phone screen. Both draws its
 * children twice, first as the friend's bubbles and then as the member's own, so each state can be
 * compared on both sides. Nothing is loaded: the views get plain objects, and undefined stands for
 * things that are gone.
 */
import type { ReactNode } from 'react'
import type { CallRecord } from '@/features/calls/domain/call_record'
import type { LiveStream } from '@/features/live/domain/live_stream'
import type { ImageAttachment } from '@/features/media/domain/visual_media'
import type { Post } from '@/features/posts/domain/post'
import type { Story } from '@/features/stories/domain/story'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { ChatMessage } from '../../domain/chat_message'
import { CallContent } from '../message/call_content'
import bubble from '../message/message_bubble.module.css'
import { QuotedMessageView } from '../message/quoted_message'
import { StoryAnswer } from '../message/story_answer'
import { SharedCardSkeleton } from './shared_card'
import { SharedLive } from './shared_live'
import { SharedPostView } from './shared_post'

const { mira, ilya, long } = people

/**
 * The name serves as id and as file name, so it must match a picture that is served. Width and
 * height are given by hand, and the samples use them to cover upright, wide and very tall shapes.
 */
const photo = (name: string, width: number, height: number): ImageAttachment => ({
  kind: 'image',
  id: name,
  url: `/service/content/photos/${name}.webp`,
  width,
  height,
})

/**
 * The long caption shows how a card deals with more text than fits on a line. It is used again
 * below as a quoted text.
 */
const post: Post = {
  id: '1',
  author: mira,
  media: [photo('misty_mountains', 1080, 1350)],
  caption:
    'Утро, за которым я ехал четыре часа: ни одного человека, только туман, кофе из термоса и очень недовольная ворона. Обратно поеду через перевал, если он ещё открыт.',
  tags: [],
  hashtags: [],
  likesCount: 0,
  commentsCount: 0,
  sharesCount: 0,
  savesCount: 0,
  liked: false,
  createdAt: new Date(0),
  isOwn: false,
  viewsCount: 0,
}

/**
 * Has no preview, so the card falls back to the host's avatar. The second stream sample adds a
 * preview, a host with a long name and the ended state.
 */
const stream: LiveStream = {
  id: '1',
  host: ilya,
  guests: [],
  title: 'Songs you ask for',
  titleRevision: 1,
  previewRevision: 1,
  visibility: 'public',
  bannerRevision: 1,
  status: 'live',
  viewers: 1,
  peakViewers: 1,
  giftLevel: 0,
  createdAt: new Date(0),
}

/**
 * At 800 by 2000 the picture is two and a half times as high as wide. The stories entry also shows
 * one of 1800 by 600, three times as wide as high.
 */
const story: Story = {
  id: '1',
  author: mira,
  media: photo('up_to_the_treetops', 800, 2000),
  seen: true,
  createdAt: new Date(0),
  expiresAt: new Date(0),
  tags: [],
}

/**
 * Children are a function of the side, since some views look different when the message is one's
 * own. The index is enough as a key because each side is an array of its own. A false data-mine
 * would still be written as an attribute with the text "false", so undefined is used to leave it
 * out.
 */
const Both = ({ height, children }: { height: number; children: (isMine: boolean) => ReactNode[] }) => (
  <Phone height={height}>
    <div style={{ padding: 12 }}>
      {[false, true].map(isMine =>
        children(isMine).map((each, i) => (
          <div
            // biome-ignore lint/suspicious/noArrayIndexKey: they never move.
            key={i}
            className={bubble.bubble}
            data-mine={isMine || undefined}
          >
            {each}
          </div>
        )),
      )}
    </div>
  </Phone>
)

/**
 * Four outcomes times two kinds make 8 records, and 16 bubbles once both sides are drawn. Only
 * ended calls have a duration: 4503 seconds are 1 hour, 15 minutes and 3 seconds, so the hours
 * show as well. The call ids join status and kind, which keeps them unique as keys.
 */
const calls = (['ended', 'missed', 'cancelled', 'declined'] as const).flatMap(status =>
  (['audio', 'video'] as const).map(
    (kind): CallRecord => ({
      callId: `${status} ${kind}`,
      kind,
      status,
      callerId: '1',
      ...(status === 'ended' && { durationSeconds: 4503 }),
    }),
  ),
)

/**
 * Each entry names just what sets it apart, and the map fills in the rest. The fields are spread
 * last, so a given kind replaces 'text', while the photo, the GIF and the deleted message keep it.
 * The place in the list becomes the id, which later serves as the key.
 */
const quoted = (
  [
    { text: 'When?' },
    { text: post.caption! },
    { photo: photo('dunes_all_around', 1800, 600) },
    { gif: 'accordion' },
    { kind: 'postShare', postId: '1' },
    { kind: 'liveShare', live: stream, text: 'Look' },
    { kind: 'storyReply', story, text: 'Wow' },
    { deletedAt: new Date(0) },
  ] satisfies Partial<ChatMessage>[]
).map(
  (fields, place): ChatMessage => ({
    id: String(place),
    conversationId: '1',
    senderId: '1',
    clientMessageId: String(place),
    createdAt: new Date(0),
    kind: 'text',
    status: 'sent',
    ...fields,
  }),
)

/**
 * Each height is set by hand to hold both sides, so adding a sample to an entry may call for a
 * larger one. The streams include the two lines without a stream: gone, and still waiting to be
 * sent. Only the quoted post share is given a post, as that view takes it separately from the
 * message.
 */
export default {
  posts: (
    <Both height={1360}>
      {() => [
        <SharedPostView key="1" post={post} />,
        <SharedPostView key="2" post={undefined} />,
        <SharedCardSkeleton key="3" />,
      ]}
    </Both>
  ),
  streams: (
    <Both height={1340}>
      {() => [
        <SharedLive key="1" stream={stream} isWaiting={false} />,
        <SharedLive
          key="2"
          stream={{ ...stream, host: long, status: 'ended', preview: photo('coffee', 1080, 720) }}
          isWaiting={false}
        />,
        <SharedLive key="3" stream={undefined} isWaiting={false} />,
        <SharedLive key="4" stream={undefined} isWaiting />,
      ]}
    </Both>
  ),
  stories: (
    <Both height={1360}>
      {isMine => [
        <StoryAnswer key="1" story={story} isMine={isMine} />,
        <StoryAnswer
          key="2"
          story={{ ...story, media: photo('dunes_all_around', 1800, 600) }}
          isMine={isMine}
        />,
        <StoryAnswer key="3" story={undefined} isMine={isMine} />,
      ]}
    </Both>
  ),
  calls: (
    <Both height={900}>
      {isOutgoing =>
        calls.map(each => <CallContent key={each.callId} record={each} isOutgoing={isOutgoing} />)
      }
    </Both>
  ),
  quotes: (
    <Both height={1120}>
      {() =>
        quoted.map(each => (
          <blockquote key={each.id}>
            <QuotedMessageView
              message={each}
              post={each.kind === 'postShare' ? post : undefined}
              show={() => {}}
            />
          </blockquote>
        ))
      }
    </Both>
  ),
} satisfies Gallery
