import { sessionUserIdProvider } from '@/core/auth/session'
import { reporter } from '@/core/errors/reporter'
import { localizationsProvider } from '@/core/l10n/localizations'
import { playbackFocusProvider } from '@/core/lifecycle/playback_focus'
import { Controller, controllerFamily } from '@/platform/container/container'
import { type Voice, voiceProvider } from '@/platform/sound/voice'
import { after } from '@/platform/time/timers'
import type { LiveChatMessage } from '../../domain/stream_details'
import { chatSpeechProvider, mayHearChatProvider } from '../../order/presentation/chat_speech'
import { liveKeepingProvider } from '../../order/presentation/live_order'
import { saidLinesProvider } from '../../presentation/said_lines'

interface Needs {
  readonly voice: Voice
  readonly language: () => string
  /** Whether a line of this author may be read out now. */
  readonly mayRead: (authorId: string) => boolean
}

/** A lively chat says more than anybody could listen to. */
const mostWaiting = 3

/** Reads out what is said from now on. 'noVoice': the phone has no voice for this language. */
export class ChatReader extends Controller<'on' | 'noVoice'> {
  readonly #needs: Needs
  #waiting: readonly LiveChatMessage[] = []
  #known: ReadonlySet<string> | undefined
  /** The line that is being read out. */
  #now: LiveChatMessage | undefined
  #isReading = false

  constructor(needs: Needs) {
    super('on')
    this.#needs = needs
  }

  /** `messages`: all that stand in the chat now. */
  hear(messages: readonly LiveChatMessage[]) {
    const before = this.#known
    this.#known = new Set(messages.map(each => each.id))
    this.#waiting = [...this.#waiting, ...messages.filter(each => before?.has(each.id) === false)]
    this.heed()
    this.#waiting = this.#waiting.slice(-mostWaiting)
    void this.#read()
  }

  /** Drops all lines that may not be read out any more, also in the middle of one. */
  heed() {
    const { mayRead, voice } = this.#needs
    const isWanted = ({ id, author }: LiveChatMessage) => this.#known?.has(id) === true && mayRead(author.id)
    this.#waiting = this.#waiting.filter(isWanted)
    if (!this.#now || isWanted(this.#now)) return
    this.#now = undefined
    voice.hush()
  }

  override dispose() {
    this.#waiting = []
    if (this.#now) this.#needs.voice.hush()
  }

  async #read() {
    if (this.#isReading || this.#waiting.length === 0) return
    this.#isReading = true
    const { voice, language } = this.#needs
    try {
      const isSpoken = await voice.speaks(language())
      if (this.isCurrent) this.state = isSpoken ? 'on' : 'noVoice'
      if (!isSpoken) this.#waiting = []
      for (let next = this.#waiting[0]; next; next = this.#waiting[0]) {
        this.#waiting = this.#waiting.slice(1)
        this.#now = next
        await voice.say(`${next.author.displayName}: ${next.text}`, language())
        this.#now = undefined
      }
    } catch (error) {
      reporter.recordMessage(`live chat not read aloud: ${error}`)
      this.#waiting = []
    }
    this.#now = undefined
    this.#isReading = false
  }
}

const languages = { en: 'en-US', ru: 'ru-RU' }

/** In milliseconds: a setting that could not be read is asked for again. */
const patience = 10_000

/** Reads out the chat as long as somebody watches this. */
export const chatReaderProvider = controllerFamily('chatReader', (ref, streamId: string) => {
  const memberId = ref.watch(sessionUserIdProvider)
  const [said, setting] = [saidLinesProvider(streamId), chatSpeechProvider(streamId)]
  const reader = new ChatReader({
    voice: ref.watch(voiceProvider),
    language: () => languages[ref.read(localizationsProvider).localeName],
    mayRead(authorId) {
      if (!ref.read(playbackFocusProvider) || !ref.read(mayHearChatProvider(streamId))) return false
      const { restrictions = [] } = ref.read(liveKeepingProvider(streamId))
      if (restrictions.some(({ user }) => user.id === authorId)) return false
      const { all = false, userIds = [] } = ref.read(setting).value ?? {}
      return all || (authorId !== memberId && userIds.includes(authorId))
    },
  })
  const hear = () => {
    const { value } = ref.read(said)
    if (value) reader.hear(value)
  }
  hear()
  ref.listen(said, hear)
  for (const each of [playbackFocusProvider, mayHearChatProvider(streamId), liveKeepingProvider(streamId)])
    ref.listen<unknown>(each, () => reader.heed())
  let cancel = () => {}
  ref.onDispose(() => cancel())
  ref.listen(setting, ({ error, busy }) => {
    reader.heed()
    cancel()
    if (error !== undefined && !busy)
      cancel = after(patience, () => void ref.read(setting.controller).refreshQuietly())
  })
  return reader
})
