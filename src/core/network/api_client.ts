import { type HttpAnswer, HttpFailure, type Send } from '@/platform/http/http'
import { reporter } from '../errors/reporter'
import { isJsonObject, Json, type JsonObject, present, type Reader, readList, readWholeList } from '../json'
import type { KeptAnswers } from '../storage/kept_answers'
import { answerBody } from './answer_body'
import { ApiException } from './api_exception'
import { type ApiPath, isComplete } from './api_path'
import { type Page, readPage } from './page'

interface RequestOptions {
  /** What is undefined or null is left out. */
  query?: Readonly<Record<string, string | number | boolean | null | undefined>>
  signal?: AbortSignal
  /** False: the caller itself decides whether to send it again. */
  retry?: boolean
}

interface GetOptions extends RequestOptions {
  /** Keeps the answer on the phone, for `keptAnswer`. */
  keepAs?: string
}

interface SendOptions extends GetOptions {
  body?: unknown
  /** For a write that may be sent again much later: the service acts on a key only once. */
  idempotencyKey?: string
  /** Arrives also when the app closes right after it. */
  outlivesPage?: boolean
}

/**
 * For what a page says as it closes, or never: it is sent once, with the token that is at hand. Said again by a page
 * that comes back, it might no longer be true.
 */
export const lastWords = { outlivesPage: true, retry: false } as const satisfies SendOptions

type Write = 'POST' | 'PUT' | 'PATCH' | 'DELETE'

/** Asks the service. Whatever keeps it from a good answer is an `ApiException`. */
export class ApiClient {
  readonly #base: string
  readonly #send: Send
  readonly #kept: KeptAnswers

  constructor(base: string, send: Send, kept: KeptAnswers) {
    this.#base = base
    this.#send = send
    this.#kept = kept
  }

  getObject<T>(path: ApiPath, read: Reader<T>, options: GetOptions = {}): Promise<T> {
    return this.#read('GET', path, read, options)
  }

  getPage<T>(path: ApiPath, read: Reader<T>, options?: GetOptions): Promise<Page<T>> {
    return this.getObject(path, readPage(read), options)
  }

  /** The same client, for what may be taken back on its way: it is no longer repeated then, but its answer is heard. */
  repeatingUntil(lastRepeat: AbortSignal | undefined): ApiClient {
    return new ApiClient(this.#base, request => this.#send(present({ ...request, lastRepeat })), this.#kept)
  }

  /** For an answer that is a list; it is kept under "items". `isWhole`: it would be wrong without one of them. */
  async getList<T>(
    path: ApiPath,
    read: Reader<T>,
    { isWhole, ...options }: GetOptions & { isWhole?: boolean } = {},
  ): Promise<T[]> {
    const items = await this.#ask('GET', path, options, Array.isArray)
    const values = (isWhole ? readWholeList : readList)(items, read)
    if (options.keepAs !== undefined) void this.keepAnswer(options.keepAs, { items })
    return values
  }

  /** Without `read`, the answer does not matter. */
  send<T>(method: Write, path: ApiPath, options: SendOptions & { read: Reader<T> }): Promise<T>
  send(method: Write, path: ApiPath, options?: SendOptions): Promise<void>
  async send(method: Write, path: ApiPath, options: SendOptions & { read?: Reader<unknown> } = {}) {
    const { read } = options
    return read ? this.#read(method, path, read, options) : void (await this.#request(method, path, options))
  }

  /** Undefined when nothing was kept, or another version of the app kept it. */
  keptAnswer<T>(key: string, read: Reader<T>): Promise<T | undefined> {
    return this.#kept.read(key, read)
  }

  keepAnswer(key: string, answer: JsonObject): Promise<void> {
    return this.#kept.keep(key, answer)
  }

  async #read<T>(method: string, path: ApiPath, read: Reader<T>, options: SendOptions): Promise<T> {
    const answer = await this.#ask(method, path, options, isJsonObject)
    const value = read(Json.of(answer))
    if (options.keepAs !== undefined) void this.keepAnswer(options.keepAs, answer)
    return value
  }

  async #ask<T>(
    method: string,
    path: ApiPath,
    options: SendOptions,
    isExpected: (body: unknown) => body is T,
  ): Promise<T> {
    const answer = await this.#request(method, path, options)
    const body = answerBody(answer)
    if (!isExpected(body)) throw ofSomebodyElse(answer)
    return body
  }

  async #request(method: string, path: ApiPath, options: SendOptions): Promise<HttpAnswer> {
    if (!isComplete(path)) throw new ApiException({ statusCode: 404 })
    const { query = {}, body, idempotencyKey, retry = true, outlivesPage, signal } = options
    const search = new URLSearchParams(
      Object.entries(query).flatMap(([key, value]) => (value == null ? [] : [[key, String(value)]])),
    )
    const answer = await this.#send(
      present({
        method,
        url: `${this.#base}/v1${path}${search.size > 0 ? `?${search}` : ''}`,
        headers: present({
          'content-type': body === undefined ? undefined : 'application/json',
          'idempotency-key': idempotencyKey,
        }),
        body: body === undefined ? undefined : JSON.stringify(body),
        signal,
        outlivesPage,
        repeatable: retry,
      }),
    ).catch(failure => {
      if (!(failure instanceof HttpFailure || failure instanceof ApiException))
        reporter.reportError(failure, 'request not sent')
      throw ApiException.ofFailure(failure)
    })
    if (answer.status < 200 || answer.status > 299) throw ApiException.ofAnswer(answer)
    if (answer.text.trimStart().startsWith('<')) throw ofSomebodyElse(answer)
    return answer
  }
}

/** An answer by somebody else, such as the login page of a hotel's network: the service has heard nothing. */
const ofSomebodyElse = ({ request }: HttpAnswer) =>
  ApiException.ofFailure(new HttpFailure('connection', request, { message: 'unreadable answer' }))
