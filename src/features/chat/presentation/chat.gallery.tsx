/*
 * Supplies the gallery with samples of the chat's views: bubbles, waiting messages, the composer,
 * headers and conversation tiles. The samples are built from made-up messages, which share one
 * running counter for their ids. Views that would act on a tap are given a function that does
 * nothing, so no sample needs a service or a store. Only the composer samples hold state, namely
 * the text being written.
 */
import { type ReactNode, useRef, useState } from 'react'
import { ApiException } from '@/core/network/api_exception'
import type { Gallery } from '@/gallery/gallery'
import { Phone } from '@/gallery/phone'
import { people } from '@/gallery/samples'
import type { ChatMessage } from '../domain/chat_message'
import { PeerHeaderView } from './conversation/chat_header'
import { ConversationTile } from './list/conversation_tile'
import { MessageBubble } from './message/message_bubble'
import { QuotedMessageView } from './message/quoted_message'
import { MessageComposerView } from './writing/message_composer'

const { mira, ilya, long } = people
const nothing = async () => {}

/**
 * Shared by all samples and never reset, so no two messages made here get the same number.
 */
let made = 0
/**
 * The counter goes up for `id` and is then read again for `clientMessageId`, so both are equal:
 * the first message has '1' and '1'. Given fields are spread last and win over the defaults.
 */
const message = (fields: Partial<ChatMessage>): ChatMessage => ({
  id: String(++made),
  conversationId: 'chat',
  senderId: 'ilya',
  clientMessageId: String(made),
  createdAt: new Date('2026-03-05T09:07'),
  kind: 'text',
  status: 'sent',
  ...fields,
})
/**
 * The order matters: `Bubbles` puts its quote on the message at index 4, and the composer and a
 * conversation tile take the long text at index 1. New samples are best added at the end.
 */
const contents: Partial<ChatMessage>[] = [
  { text: 'Привет!' },
  {
    text: 'Завтра в семь на мосту? Говорят, рассвет будет как на этой странице: https://example.com/dawn.\nТермос за мной.',
  },
  { text: 'ОченьДлинноеСловоКотороеНеПомещаетсяНиНаОднойСтрокеТелефона' },
  { text: '😂👍🏽❤️' },
  { text: 'At seven, then', editedAt: new Date() },
  { deletedAt: new Date() },
  { gif: 'accordion' },
  { gif: 'trumpetFestival' },
  { kind: 'postShare', text: 'Look at this' },
]

/**
 * Messages are made while rendering, so another render gives them new ids and thereby new keys,
 * and the bubbles are mounted afresh. Every second one, from index 1 on, counts as read.
 */
const Bubbles = ({ isMine }: { isMine: boolean }) => (
  <Phone height={1500}>
    <div style={{ padding: 12 }}>
      {contents.map(message).map((each, i) => (
        <MessageBubble
          key={each.id}
          message={each}
          isMine={isMine}
          peerName="Ilya"
          isRead={i % 2 > 0}
          retry={null}
          quote={
            i === 4 && (
              <QuotedMessageView message={message({ text: 'When?' })} post={undefined} show={nothing} />
            )
          }
        />
      ))}
    </div>
  </Phone>
)

/**
 * The three states before arrival: on its way, failed without a known reason, and refused by the
 * service. The refused one can be retried too, as `cannot_message` is not among the codes that
 * `canSendAgain` rules out.
 */
const Waiting = () => (
  <Phone height={400}>
    <div style={{ padding: 12 }}>
      <MessageBubble
        message={message({ text: 'On its way', status: 'sending' })}
        isMine
        peerName="Ilya"
        isRead={false}
        retry={null}
      />
      <MessageBubble
        message={message({ text: 'Lost', status: 'failed' })}
        isMine
        peerName="Ilya"
        isRead={false}
        retry={nothing}
      />
      <MessageBubble
        message={message({
          text: 'Refused',
          status: 'failed',
          failure: new ApiException({ statusCode: 403, code: 'cannot_message' }),
        })}
        isMine
        peerName="Ilya"
        isRead={false}
        retry={nothing}
      />
    </div>
  </Phone>
)

function Writer({ editing, quote }: { editing?: ChatMessage; quote?: ReactNode }) {
  // The edited message gives only the initial text; a later change of `editing` would not reach
  // the field.
  const [text, write] = useState(editing?.text ?? '')
  const field = useRef<HTMLTextAreaElement>(null)
  // An empty text makes `send` null, which is how the composer learns that there is nothing to
  // send. `answered` stays undefined even beside a quote, since the quote is handed over
  // separately.
  const draft = { text, write, field, editing, answered: undefined, send: text ? nothing : null }
  const begin = { edit: nothing, stopEditing: nothing, answer: nothing, stopAnswering: nothing }
  return (
    <MessageComposerView
      draft={{ ...draft, ...begin, sendGif: nothing, sendPhoto: nothing }}
      quote={quote}
      canSendGifs
      choosePhoto={async () => undefined}
      longest={4000}
    />
  )
}

/**
 * The cap of 100 is below the 120 unread messages of one tile, so both a plain count and a capped
 * one are shown.
 */
const reader = { myId: 'mira', unreadCap: 100 }
/**
 * Common to all tiles, which override what they show. It has no `peer`, so the last tile stands
 * for a conversation whose other account is gone.
 */
const conversation = { id: '1', unreadCount: 0, unreadRevision: 0, canMessage: true, canCall: true }

/**
 * These elements are created once, when the module loads, so the helpers they call must be defined
 * above. `satisfies` checks the shape and keeps the exact keys in the type.
 */
export default {
  theirs: <Bubbles isMine={false} />,
  mine: <Bubbles isMine />,
  waiting: <Waiting />,
  composer: (
    <Phone height={480}>
      <Writer />
      <Writer quote={<QuotedMessageView message={message(contents[1]!)} post={undefined} show={nothing} />} />
      <Writer editing={message({ text: 'See you at five\nAt the bridge' })} />
    </Phone>
  ),
  header: (
    <Phone height={240}>
      <PeerHeaderView peer={mira} isTyping presence={undefined} />
      <PeerHeaderView peer={ilya} isTyping={false} presence={{ kind: 'online' }} />
      <PeerHeaderView peer={long} isTyping={false} presence={{ kind: 'lastSeen', at: new Date(0) }} />
    </Phone>
  ),
  conversations: (
    <Phone height={400}>
      <ConversationTile
        {...reader}
        conversation={{
          ...conversation,
          peer: mira,
          unreadCount: 3,
          lastMessage: message({ text: 'Привет!' }),
        }}
      />
      <ConversationTile
        {...reader}
        conversation={{ ...conversation, peer: long, unreadCount: 120, lastMessage: message(contents[1]!) }}
      />
      <ConversationTile
        {...reader}
        conversation={{ ...conversation, lastMessage: message({ deletedAt: new Date() }) }}
      />
    </Phone>
  ),
} satisfies Gallery
