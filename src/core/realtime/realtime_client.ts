import { batch, provider } from '@/platform/container/container'
import { lifecycleProvider } from '@/platform/page/lifecycle'
import { sessionLeaseProvider, sessionUserIdProvider } from '../auth/session'
import { accountTokensProvider } from '../auth/token_refresher'
import type { SessionLease } from '../auth/token_storage'
import { Backoff } from '../backoff'
import { reporter } from '../errors/reporter'
import { UserFacingError } from '../errors/user_facing_error'
import { Events } from '../events'
import { isJsonObject, Json, type JsonObject } from '../json'
import type { AccessTokens } from '../network/steps/authenticate'
import { type Connect, type Connection, type ConnectionListener, connectProvider } from './connection'
import { tellNews, tellSoon } from './news_in_order'

export interface RealtimeEvent {
  readonly name: string
  readonly payload: JsonObject
}

/** The service's live line to one signed-in member. It comes back by itself until it is closed. */
export class RealtimeClient {
  readonly events = new Events<RealtimeEvent>()
  readonly connected = new Events<void>()
  readonly disconnected = new Events<void>()

  readonly #connect: Connect
  readonly #tokens: AccessTokens
  readonly #lease: SessionLease
  readonly #afterLoss = new Backoff([1_000, 2_000, 5_000])
  readonly #afterRefusal = new Backoff([2_000, 5_000, 15_000, 30_000, 60_000])
  #line: Connection | undefined
  #isConnected = false
  #isClosed = false

  constructor(connect: Connect, tokens: AccessTokens, lease: SessionLease) {
    this.#connect = connect
    this.#tokens = tokens
    this.#lease = lease
  }

  get isConnected() {
    return this.#isConnected
  }

  /** Without a connection the event is lost: what is old when it arrives would only confuse. */
  emit(name: string, payload: JsonObject = {}) {
    if (this.#isConnected) this.#line!.send(name, payload)
  }

  /** Waits up to ten seconds for the answer. A failure does not mean that the service did nothing. */
  async request(name: string, payload: JsonObject = {}): Promise<Json> {
    if (!this.#isConnected) throw new Error('Realtime client is not connected')
    return Json.of(await this.#line!.ask(name, payload).finally(tellNews), name)
  }

  /** Stays connected until it is closed or the session ends. */
  async open(): Promise<void> {
    let isRefused = false
    while (!this.#isClosed) {
      const wasRefused = isRefused
      try {
        const token: string | undefined = await (isRefused ? this.#tokens.refresh() : this.#tokens.current())
        if (!token || !this.#lease.isCurrent) return
        isRefused = (await this.#connection(token)) === 'refused'
        // Tokens expire all the time: a new one comes at once, and only then is there a reason to wait.
        if (isRefused && !wasRefused) continue
      } catch (error) {
        if (!(error instanceof UserFacingError)) reporter.reportError(error, 'WebSocket authentication')
      }
      await (isRefused ? this.#afterRefusal : this.#afterLoss).pause()
    }
  }

  /** There is reason to hope for a connection: ends the wait for the next attempt. */
  hurry() {
    this.#afterLoss.hurry()
    this.#afterRefusal.hurry()
  }

  close() {
    this.#isClosed = true
    this.#isConnected = false
    this.#line?.close()
    this.#afterLoss.stop()
    this.#afterRefusal.stop()
  }

  #tell(event: RealtimeEvent) {
    // One event is one change, however many hear of it.
    if (!this.#isClosed) batch(() => this.events.tell(event))
  }

  /** Settles when the connection has ended. */
  #connection(token: string): Promise<'refused' | 'lost'> {
    return new Promise(end => {
      const listener: ConnectionListener = {
        connected: () => {
          this.#isConnected = true
          this.#afterLoss.succeeded()
          this.#afterRefusal.succeeded()
          this.connected.tell()
        },
        heard: (name, payload) => {
          if (isJsonObject(payload)) tellSoon(() => this.#tell({ name, payload }))
        },
        ended: why => {
          tellNews()
          const wasConnected = this.#isConnected
          this.#isConnected = false
          if (wasConnected) this.disconnected.tell()
          end(why)
        },
      }
      const opened = (line: Connection) => {
        this.#line = line
        if (this.#isClosed) line.close()
      }
      this.#connect(token, listener).then(opened, () => end('lost'))
    })
  }
}

export const realtimeClientProvider = provider(
  'realtimeClient',
  ref => {
    const userId = ref.watch(sessionUserIdProvider)
    const client = new RealtimeClient(
      ref.watch(connectProvider),
      ref.watch(accountTokensProvider(userId ?? 'nobody')),
      ref.watch(sessionLeaseProvider),
    )
    ref.onDispose(() => client.close())
    if (userId === undefined) return client

    const lifecycle = ref.watch(lifecycleProvider)
    ref.onDispose(
      lifecycle.listen(() => {
        if (lifecycle.state === 'resumed' && lifecycle.online) client.hurry()
      }),
    )
    void client.open()
    return client
  },
  { keepAlive: true },
)
