/*
 * Puts a conversation on the screen: title and call buttons on top, the messages below, and the
 * field for writing at the bottom. The conversation record and the message history load
 * separately, and each has its own waiting state. The timeline supplies the rows, the draft links
 * editing and answering in the list with the composer, and one show function leads to a message
 * from the list as well as from a quote.
 */
import { Spinner } from '@/app/widgets/button/button'
import { ErrorRetry } from '@/app/widgets/states/states'
import { TopBar } from '@/app/widgets/top_bar/top_bar'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { CallButtons } from '@/features/calls/presentation/call_buttons'
import { useOperations, useWatch } from '@/platform/container/react'
import { QuotedMessage } from '../message/quoted_message'
import { MessageComposer } from '../writing/message_composer'
import { useDraft } from '../writing/use_draft'
import { ChatHeader } from './chat_header'
import { chatHistoryProvider } from './chat_history'
import { ChatNews } from './chat_news'
import styles from './chat_screen.module.css'
import { conversationProvider } from './current_conversation'
import { MessageList } from './message_list'
import { peerDisplayName } from './peer_name'
import { useReading } from './use_reading'
import { useTimeline } from './use_timeline'
import { useWayToMessage } from './use_way_to_message'

const chatTexts = texts({
  en: { closed: "You can't send messages in this chat", gone: 'This is no longer here' },
  ru: { closed: 'Вы не можете писать в этот чат', gone: 'Этого больше нет' },
})

/** One conversation. */
export default function ChatScreen({ id }: { id: string }) {
  // Only the value is used here. Errors of the record are shown by Content, so the top bar stays
  // in place while loading or after a failure.
  const { value: conversation } = useWatch(conversationProvider(id))
  return (
    <>
      <TopBar title={conversation && <ChatHeader conversation={conversation} />}>
        {conversation?.canCall && conversation.peer && <CallButtons peer={conversation.peer} />}
      </TopBar>
      <Content id={id} />
    </>
  )
}

function Content({ id }: { id: string }) {
  const t = useTexts(chatTexts)
  const l10n = useLocalizations()
  const { value: conversation, error } = useWatch(conversationProvider(id))
  // Record and history are taken for their methods; what is drawn comes from the watched
  // conversation and the timeline.
  const record = useOperations(conversationProvider(id))
  const history = useOperations(chatHistoryProvider(id))
  const timeline = useTimeline(id)
  const draft = useDraft(id)
  // The list gets what is sought, and the quote above the composer shares the same show, so a tap
  // there also moves the list.
  const { sought, show } = useWayToMessage(history, timeline.justSent)
  useReading(id, timeline)

  // All hooks stand above this return, because React needs the same hooks in the same order at
  // each render. A conversation that is already here wins over an error, so a failed refresh
  // doesn't take the screen away. The retry asks for both the record and the history, as both may
  // have failed together.
  if (!conversation)
    return <Wait error={error} retry={() => Promise.all([record.refreshQuietly(), history.retry()])} />
  // Undefined rows mean that there is nothing to list yet, and the wait below then stands in for
  // the messages alone. An empty array is truthy and goes to the list.
  const { rows } = timeline
  const peerName = peerDisplayName(l10n, conversation.peer)
  return (
    <>
      {rows && <ChatNews rows={rows} peerName={peerName} />}
      {rows ? (
        <MessageList
          {...timeline}
          rows={rows}
          conversation={conversation}
          peerName={peerName}
          edit={draft.edit}
          answer={draft.answer}
          show={show}
          sought={sought}
          history={history}
        />
      ) : (
        <Wait error={timeline.error} retry={() => history.retry()} />
      )}
      {/* Whatever becomes of the messages: who writes must not lose the field. */}
      {conversation.canMessage ? (
        <MessageComposer
          draft={draft}
          quote={draft.answered && <QuotedMessage conversationId={id} id={draft.answered} show={show} />}
        />
      ) : (
        <p className={styles.closed}>{t.closed}</p>
      )}
    </>
  )
}

/**
 * Without an error it counts as still loading, so callers pass undefined until something has
 * failed.
 */
function Wait({ error, retry }: { error: unknown; retry: () => Promise<unknown> }) {
  const t = useTexts(chatTexts)
  return (
    <div className={styles.wait}>
      {error === undefined ? (
        <Spinner size={28} stroke={2.5} />
      ) : (
        <ErrorRetry error={error} onRetry={retry} notFoundText={t.gone} />
      )}
    </div>
  )
}
