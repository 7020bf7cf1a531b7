import { Controller, controllerFamily } from '@/platform/container/container'
import { type Json, type JsonObject, present } from '../json'
import { localStoreProvider } from '../storage/account_stores'
import { isOfLaterForm, readNoted } from '../storage/later_forms'
import type { LocalStore } from '../storage/local_store'

/** The comment or message that the words answer. */
export interface Answered {
  readonly id: string
  /** The name of its author, where it is shown beside the words. */
  readonly name?: string
  /** The comment under which its thread stands, if that is another one. */
  readonly under?: string
}

export const readAnswered = (json: Json): Answered =>
  present({
    id: json.text('id'),
    name: json.optional.text('name'),
    under: json.optional.text('under'),
  })

export interface Words {
  readonly text: string
  readonly answers?: Answered | undefined
}

/** The form of noted words. */
const version = 1

/**
 * What is half written in one place, wherever its field is open. It stays on the phone: another page, a new start or an
 * update takes nothing of it. Kept with each change, so that words are never both here and among the sent ones.
 */
export class HalfWritten extends Controller<Words> {
  /** What a later build has noted here: it waits for that beside the words of this one. */
  readonly #later: JsonObject | undefined

  constructor(
    private readonly store: Pick<LocalStore, 'note' | 'noted'>,
    private readonly place: string,
  ) {
    const { words, later } = readNoted(store, place, readWords) ?? { words: none }
    super(words)
    this.#later = later
  }

  readonly write = (text: string) => this.#become({ ...this.state, text })

  /** Undefined: the words answer nothing any more. */
  readonly answer = (answers: Answered | undefined) => this.#become({ ...this.state, answers })

  /** Empties the field at once: whatever is typed from now on belongs to the next thing. A second press finds nothing. */
  readonly send = async (put: (words: Words) => Promise<void>) => {
    const words = this.state
    if (words.text.trim() === '') return
    this.#become({ text: '' })
    try {
      await put(words)
    } catch (error) {
      this.takeBack(words)
      throw error
    }
  }

  /** Gives back words that were not sent after all. They come before what was written since. */
  readonly takeBack = (words: Words) => this.#become(together(words, this.state))

  /** The page is left: if no word of an answer is written, it is forgotten what was to be answered. */
  readonly leave = () => {
    if (this.state.text === '' && this.state.answers) this.state = { text: '' }
  }

  #become(words: Words) {
    const later = this.#later
    const note =
      words.text === '' ? later : present({ version, words: words.text, answers: words.answers, later })
    this.store.note(this.place, note)
    this.state = words
  }
}

const none: Words = { text: '' }

const together = (first: Words, then: Words): Words => ({
  text: [first.text, then.text].filter(each => each !== '').join('\n'),
  answers: then.answers ?? first.answers,
})

function readWords(json: Json): { words: Words; later?: JsonObject | undefined } {
  if (isOfLaterForm(json.raw, version)) return { words: none, later: json.raw }
  const words = present({ text: json.text('words'), answers: json.optional.object('answers', readAnswered) })
  // Of this form by now, when the later build is back: an older one has written here meanwhile.
  const before = json.optional.object('later', readWords)
  return before ? { ...before, words: together(before.words, words) } : { words }
}

/** By a name for the place, such as "chat.unsent/7". */
export const halfWrittenProvider = controllerFamily(
  'halfWritten',
  (ref, place: string) => new HalfWritten(ref.watch(localStoreProvider), place),
  // Words may come back when their page has long been left.
  { keepAlive: true },
)

/** What is being written in a conversation. */
export const chatWordsProvider = (conversationId: string) =>
  halfWrittenProvider(`chat.unsent/${conversationId}`)
