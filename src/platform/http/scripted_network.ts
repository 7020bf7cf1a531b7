import type { Fetch } from './fetch_transport'

/** What a request meets: a status, a whole answer, a broken connection, or silence. */
export type Reply =
  number | { status?: number; body?: unknown; headers?: Record<string, string> } | 'lost' | 'silence'

export interface SentRequest {
  readonly method: string
  readonly url: string
  readonly headers: Headers
  readonly body: unknown
}

/** Stands for the network in tests: it remembers what was sent, and answers as told. */
export class ScriptedNetwork {
  readonly requests: SentRequest[] = []

  constructor(private readonly reply: (request: SentRequest) => Reply | Promise<Reply>) {}

  /** Gives one reply after the other; the last one stays. */
  static inTurn(...replies: Reply[]) {
    return new ScriptedNetwork(() => (replies.length > 1 ? replies.shift()! : replies[0]!))
  }

  readonly fetch: Fetch = async (url, { method = 'GET', headers, body, signal }) => {
    signal?.throwIfAborted()
    const request = {
      method,
      url,
      headers: new Headers(headers),
      body: typeof body === 'string' ? JSON.parse(body) : undefined,
    }
    this.requests.push(request)
    const given = new Promise<never>((_, fail) => {
      signal?.addEventListener('abort', () => fail(signal.reason))
    })
    const reply = await Promise.race([this.reply(request), given])
    if (reply === 'lost') throw new TypeError('Failed to fetch')
    if (reply === 'silence') return given
    const answer = typeof reply === 'number' ? { status: reply } : reply
    const text = typeof answer.body === 'string' ? answer.body : JSON.stringify(answer.body ?? {})
    return new Response(text, { status: answer.status ?? 200, headers: answer.headers ?? {} })
  }
}
