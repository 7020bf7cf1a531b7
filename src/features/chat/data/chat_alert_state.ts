import { reporter } from '@/core/errors/reporter'
import { Json, type JsonObject, parseTime } from '@/core/json'
import { localStoreProvider } from '@/core/storage/account_stores'
import type { LocalStore } from '@/core/storage/local_store'
import { provider } from '@/platform/container/container'
import { Turns } from '@/platform/time/turns'
import { compareVersions, isReadUpTo } from '../domain/chat_message'
import type { ChatRead, MessagePush } from '../domain/message_push'

interface Change {
  /** When the message was changed, as the service wrote it. */
  readonly at: string
  readonly text?: string
}

interface Known {
  readonly readUpTo?: string
  /** By the ids of messages that are not read yet. Null: deleted. */
  readonly changes: ReadonlyMap<string, Change | null>
}

/**
 * What became of messages since they were announced: news of one may come late, when it has been read elsewhere,
 * corrected or deleted.
 */
export class ChatAlertState {
  readonly #turns = new Turns()

  constructor(private readonly store: LocalStore) {}

  /** The message as it is by now; undefined when nobody need hear of it. */
  admit(push: MessagePush, updatedAt: string) {
    const { conversationId, messageId } = push
    return this.#turns.take(conversationId, async () => {
      const { readUpTo, changes } = await this.#read(conversationId)
      const change = changes.get(messageId)
      if (change === null || isReadUpTo(messageId, readUpTo)) return undefined
      if (!change || compareVersions(change.at, updatedAt) <= 0) return { push, updatedAt }
      const { text: _, ...rest } = push
      return {
        push: { ...rest, ...(change.text !== undefined && { text: change.text }) },
        updatedAt: change.at,
      }
    })
  }

  markRead({ conversationId, messageId }: ChatRead): Promise<void> {
    return this.#change(conversationId, ({ readUpTo, changes }) => {
      if (isReadUpTo(messageId, readUpTo)) return undefined
      return { readUpTo: messageId, changes: new Map([...changes].filter(([id]) => id > messageId)) }
    })
  }

  /** Null: it was deleted, and stays so. */
  recordChange(conversationId: string, messageId: string, change: Change | null): Promise<void> {
    return this.#change(conversationId, known => {
      const before = known.changes.get(messageId)
      if (before === null || isReadUpTo(messageId, known.readUpTo)) return undefined
      if (before && change && compareVersions(before.at, change.at) >= 0) return undefined
      return { ...known, changes: new Map(known.changes).set(messageId, change) }
    })
  }

  #change(conversationId: string, next: (known: Known) => Known | undefined) {
    return this.#turns.take(conversationId, async () => {
      const changed = next(await this.#read(conversationId))
      if (!changed) return
      const { readUpTo = null, changes } = changed
      const record = { readUpTo, changes: Object.fromEntries(changes) }
      await this.store.write(keyOf(conversationId), record, { durable: true })
    })
  }

  async #read(conversationId: string): Promise<Known> {
    const kept = await this.store.read(keyOf(conversationId))
    const nothing = { changes: new Map() }
    try {
      return kept ? readKnown(kept) : nothing
    } catch (error) {
      // Another build's, or damaged: nothing more would be announced of this conversation.
      reporter.reportError(error, 'chat alert state not read')
      return nothing
    }
  }
}

const keyOf = (conversationId: string) => `durable:chat-alert-state/${conversationId}`

function readKnown(kept: JsonObject): Known {
  const json = Json.of(kept, 'chat alert state')
  const changes = json.object('changes')
  const readUpTo = json.optional.text('readUpTo')
  return {
    ...(readUpTo !== undefined && { readUpTo }),
    changes: new Map(changes.keys.map(id => [id, changes.optional.object(id, readChange) ?? null])),
  }
}

function readChange(json: Json): Change {
  const text = json.optional.text('text')
  const at = json.value('at', 'time', value => (parseTime(value) ? `${value}` : undefined))
  return { at, ...(text !== undefined && { text }) }
}

export const chatAlertStateProvider = provider(
  'chatAlertState',
  ref => new ChatAlertState(ref.watch(localStoreProvider)),
  { keepAlive: true },
)
