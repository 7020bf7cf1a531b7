/*
 * Lets a member send a post or a stream to several people, one tap each, with an optional message.
 * The sheet holds the query and the message, lists chat partners or search results, and gives each
 * row the same progress map and send function. A tap marks the person as sending, finds a
 * conversation that can be written to, puts the message into the outbox, and then marks the person
 * as sent or clears the mark.
 */
import { useState } from 'react'
import { Button } from '@/app/widgets/button/button'
import { UnsavedChangesGuard } from '@/app/widgets/dialogs/unsaved_changes_guard'
import { SearchField } from '@/app/widgets/fields/search_field'
import { WritingArea } from '@/app/widgets/fields/writing_area'
import { late } from '@/app/widgets/late/late'
import { EmptyHint } from '@/app/widgets/states/states'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import {
  PeopleSearchResults,
  peopleSearchProvider,
  useFoundPeople,
} from '@/features/people/presentation/people_search'
import { UserTile } from '@/features/people/presentation/user_tile'
import type { Loaded } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import { chatLimitsProvider } from '../../domain/chat_limits'
import type { MessageContent } from '../../domain/outgoing_message'
import { chatActionsProvider } from '../conversation/chat_actions'
import { chatsProvider } from '../list/chats'
import { chatOutboxProvider } from '../writing/chat_outbox'
import styles from './share_sheet.module.css'

// Loaded late: who shares a post doesn't need it.
const PrivateStreamNote = late(
  () => import('@/features/live/finding/presentation/private_stream_note'),
  () => null,
  { isRare: true },
)

const shareTexts = texts({
  en: {
    sendTo: 'Send to',
    message: 'Add a message…',
    find: 'Find someone to send it to',
    send: 'Send',
    sent: 'Sent',
  },
  ru: {
    sendTo: 'Кому отправить',
    message: 'Добавить сообщение…',
    find: 'Найдите, кому отправить',
    send: 'Отправить',
    sent: 'Отправлено',
  },
})

interface ShareSheetProps {
  id: string
  /** What the id names. */
  kind: 'post' | 'stream'
}

/** Passes something on, to as many people as one taps. */
export default function ShareSheet({ id, kind }: ShareSheetProps) {
  const t = useTexts(shareTexts)
  const { messageMax } = useWatch(chatLimitsProvider)
  const [query, setQuery] = useState('')
  const [message, setMessage] = useState('')
  // Runs for an empty query too, since a hook can't be skipped. Its result is used only once the
  // trimmed query has text.
  const found = useFoundPeople(peopleSearchProvider(query.trim()))
  const partners = usePartners()
  // The kind decides under which field the id travels. The trimmed message goes to whoever is
  // tapped next, so changing it later does not alter what was already handed over.
  const send = useSharing(kind === 'post' ? { postId: id } : { liveId: id }, message.trim())
  // The guard asks only while there is text and nobody has a mark in progress. If the single send
  // fails, its mark goes and the text counts as unsaved again. The hint to find someone appears
  // once the partners have loaded and turn out to be none.
  return (
    <div className={styles.sheet}>
      <UnsavedChangesGuard isDirty={message.trim() !== '' && send.progress.size === 0} />
      {kind === 'stream' && <PrivateStreamNote streamId={id} />}
      <SearchField hint={t.sendTo} value={query} onChanged={setQuery} />
      <WritingArea
        rows={2}
        aria-label={t.message}
        placeholder={t.message}
        autoCapitalize="sentences"
        value={message}
        onChanged={setMessage}
        maxLength={messageMax}
      />
      <div className={styles.people}>
        <PeopleSearchResults
          query={query}
          {...(query.trim() === '' ? partners : found)}
          row={user => <Recipient key={user.id} user={user} {...send} />}
          {...(partners.results.value?.length === 0 && { idle: <EmptyHint text={t.find} /> })}
        />
      </div>
    </div>
  )
}

/** With whom the member talks. Who is written to stays in their place: others would come under the next tap. */
function usePartners(): { results: Loaded<readonly UserSummary[]>; onRetry: () => unknown } {
  const { value: chats, ...state } = useWatch(chatsProvider)
  const { retry: onRetry } = useOperations(chatsProvider)
  // Lives as long as the sheet and is filled in place while rendering. Its setter is not taken,
  // because a new place always comes with new chats, which cause the render themselves.
  const [places] = useState(() => new Map<string, number>())
  // Without a value the loading or failed state is passed on as it is, together with the retry.
  if (!chats) return { results: state, onRetry }
  // Chats without a peer, and those in which the member can't write, offer nobody to send to. The
  // result is a new array, so sorting it below leaves the chats untouched.
  const partners = chats.items.flatMap(({ canMessage, peer }) => (canMessage && peer ? [peer] : []))
  // Places are given once and kept. With A, B, C at 0, 1, 2, a message to C may move its chat to
  // the top, but the sort still yields A, B, C. Somebody new, D, gets 3 and comes last.
  for (const { id } of partners) if (!places.has(id)) places.set(id, places.size)
  partners.sort((a, b) => places.get(a.id)! - places.get(b.id)!)
  return { results: { ...state, value: partners }, onRetry }
}

type Progress = 'sending' | 'sent'

interface Sharing {
  progress: ReadonlyMap<string, Progress>
  send: (user: UserSummary) => Promise<void>
}

/**
 * Keeps one entry per person: none before a tap or after a failure, then sending, then sent.
 */
function useSharing(thing: Pick<MessageContent, 'postId' | 'liveId'>, text: string): Sharing {
  const { runUserAction } = useUserActions()
  const actions = useWatch(chatActionsProvider)
  const outbox = useWatch(chatOutboxProvider)
  const [progress, setProgress] = useState<ReadonlyMap<string, Progress>>(new Map())

  const send = async ({ id }: UserSummary) => {
    // Both marks block another send, so a person who has it does not get it twice from this sheet.
    if (progress.has(id)) return
    // Builds on the latest map rather than on the one of this render, because sends to several
    // people overlap. With A sending and B sending, A's end replaces A's entry alone. Without a
    // next mark the entry is dropped, and the button can be tapped again.
    const become = (next?: Progress) =>
      setProgress(now => new Map([...now].filter(([other]) => other !== id).concat(next ? [[id, next]] : [])))
    become('sending')
    const isQueued = await runUserAction(async () => {
      // The conversation must be known before the message can be addressed. Both steps run inside
      // one user action, so a failure of either clears the mark.
      const conversationId = await actions.writableConversationId(id)
      // An empty text is left out altogether, as spreading an empty string adds no field.
      await outbox.send({ conversationId, ...thing, ...(text && { text }) })
    })
    become(isQueued ? 'sent' : undefined)
  }
  return { progress, send }
}

function Recipient({ user, progress, send }: Sharing & { user: UserSummary }) {
  const t = useTexts(shareTexts)
  const state = progress.get(user.id)
  return (
    <UserTile
      user={user}
      trailing={
        <Button
          compact
          kind={state === 'sent' ? 'outlined' : 'filled'}
          disabled={state === 'sent'}
          busy={state === 'sending'}
          onClick={() => send(user)}
        >
          {state === 'sent' ? t.sent : t.send}
        </Button>
      }
    />
  )
}
