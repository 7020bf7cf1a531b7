import type { Shade, ShadeNote, ShownNote } from '@/platform/worker/shade'
import { reporter } from '../errors/reporter'
import { Json, parseJson, readList } from '../json'

/** What a notification brings back when it is tapped: texts by name, "kind" and "recipientId" among them. */
export type Payload = Readonly<Record<string, string>>

/** A notification of this app, as it stands on the phone. */
export interface ShownNotification {
  readonly tag: string
  /** What it is about, among those of its kind. */
  readonly about: string
  readonly payload: Payload
  /** In milliseconds since 1970. */
  readonly endsAt?: number
  readonly lines: readonly Line[]
  close(): void
}

interface Line {
  readonly messageId: string
  readonly text: string
}

interface ConversationNote {
  readonly conversationId: string
  readonly messageId: string
  readonly senderName: string
  readonly text: string
  readonly payload: Payload
}

interface Note extends Pick<ShadeNote, 'title' | 'body' | 'isUrgent' | 'buttons'> {
  readonly about: string
  readonly payload: Payload
  /** In milliseconds; without it, it stays until somebody removes it. */
  readonly lasts?: number
}

const prefix = 'tavo:'
const version = 'v1:'
const mostLines = 6

/** The phone's notifications: one for each conversation, and one for everything else that happened. */
export class SystemNotifications {
  constructor(private readonly shade: Shade) {}

  /** Whether a note that is shown again makes itself felt again. */
  get repeats() {
    return this.shade.repeats
  }

  /** The notifications of one kind of push. One that cannot be read is passed over, and does not hide the others. */
  async shown(kind: string): Promise<ShownNotification[]> {
    return (await this.#ours()).filter(({ payload }) => payload.kind === kind)
  }

  /** The messages that nobody has read yet, the newest first: some phones show little more than the first line. */
  async showConversation({ conversationId, messageId, senderName, text, payload }: ConversationNote) {
    const before = await this.#about(payload.kind!, conversationId)
    const lines = before.flatMap(each => each.lines).filter(each => each.messageId !== messageId)
    if (lines.some(each => each.messageId > messageId)) return
    const all = [{ messageId, text }, ...lines].slice(0, mostLines)
    const tag = tagOf(conversationId, payload)
    await this.shade.show({
      tag,
      title: senderName,
      body: all.map(each => each.text).join('\n'),
      data: { lines: all },
      isUrgent: true,
    })
    closeOthers(before, tag)
  }

  async showNote({ about, payload, lasts, ...words }: Note) {
    if (lasts !== undefined && lasts <= 0) return
    const before = await this.#about(payload.kind!, about)
    const data = lasts === undefined ? {} : { endsAt: Date.now() + lasts }
    const tag = tagOf(about, payload)
    await this.shade.show({ ...words, tag, data })
    closeOthers(before, tag)
  }

  /** Removes notifications that have run out or are of an earlier version. Gives the time when the next runs out. */
  async tidy(): Promise<number | undefined> {
    for (const note of await this.shade.shown())
      if (note.tag.startsWith(prefix) && !note.tag.startsWith(prefix + version)) note.close()
    const ends = (await this.#ours()).flatMap(({ endsAt, close }) => (endsAt ? [{ endsAt, close }] : []))
    for (const { endsAt, close } of ends) if (endsAt <= Date.now()) close()
    const later = ends.map(each => each.endsAt).filter(each => each > Date.now())
    return later.length > 0 ? Math.min(...later) : undefined
  }

  async #about(kind: string, about: string) {
    return (await this.shown(kind)).filter(each => each.about === about)
  }

  async #ours(): Promise<ShownNotification[]> {
    const all = await this.shade.shown()
    return all
      .filter(({ tag }) => tag.startsWith(prefix + version))
      .flatMap(note => {
        try {
          return [read(note)]
        } catch (error) {
          reporter.reportError(error, 'a notification in the shade')
          return []
        }
      })
  }
}

const tagOf = (about: string, payload: Payload) => prefix + version + JSON.stringify({ tag: about, payload })

function read(note: ShownNote): ShownNotification {
  const tag = Json.of(parseJson(note.tag.slice((prefix + version).length)), 'tag')
  const data = Json.of(note.data ?? {}, 'data')
  const endsAt = data.optional.number('endsAt')
  return {
    tag: note.tag,
    about: tag.text('tag'),
    payload: readPayload(tag.object('payload')),
    ...(endsAt !== undefined && { endsAt }),
    lines: readList(data.raw.lines ?? [], each => ({
      messageId: each.text('messageId'),
      text: each.text('text'),
    })),
    close: () => note.close(),
  }
}

export const readPayload = (json: Json): Payload =>
  Object.fromEntries(json.keys.map(key => [key, json.text(key)]))

/** Called once the new one is shown, so that nothing is lost when the browser stops us in between. */
function closeOthers(before: readonly ShownNotification[], shown: string) {
  for (const each of before) if (each.tag !== shown) each.close()
}

/** What a tapped notification was about. */
export const payloadOf = (note: ShownNote): Payload => read(note).payload
