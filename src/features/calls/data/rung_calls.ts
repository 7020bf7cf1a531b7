import { reporter } from '@/core/errors/reporter'
import { Json, present } from '@/core/json'
import { apiName } from '@/core/network/api_enum'
import type { PushStore } from '@/core/push/push_kind'
import { exclusively } from '@/platform/page/locks'
import { type CallKind, callKinds } from '../domain/call_record'

/** What rings for a call, or what has ended that. What was pressed on a notification waits here for the app. */
const states = ['notification', 'app', 'answer', 'decline', 'over'] as const

/** A call that this phone rings for, or did. Of one whose end came first little is known. */
export interface RungCall {
  readonly callId: string
  readonly recipientId: string
  readonly state: (typeof states)[number]
  /** When nobody would wait for an answer any more, in milliseconds since 1970. */
  readonly endsAt: number
  /** When the app last began to ring for it, likewise. */
  readonly takenAt?: number
  readonly peerName?: string
  readonly kind?: CallKind
}

const key = 'rung-calls'
/** In milliseconds: pushes may be late, and who has missed a call is told whose it was. */
const keptFor = 60 * 60_000

/** Shared by the page and the service worker: both hear of calls, by several roads and in any order. */
export class RungCalls {
  constructor(private readonly store: PushStore) {}

  async all(): Promise<RungCall[]> {
    try {
      const stored = await this.store.read(key)
      return stored ? Json.of(stored, key).list('calls', readRungCall) : []
    } catch (error) {
      reporter.reportError(error, 'calls that have rung')
      return []
    }
  }

  /** Nobody else begins or ends a ringing until it has settled. */
  change(
    callId: string,
    next: (known?: RungCall) => Promise<RungCall | undefined> | RungCall,
  ): Promise<void> {
    return exclusively(key, async () => {
      const all = await this.all()
      const known = all.find(each => each.callId === callId)
      const now = await next(known)
      if (!now || now === known) return
      const others = all.filter(each => each !== known && each.endsAt + keptFor > Date.now())
      await this.store.write(key, { calls: [...others, now].map(writeRungCall) })
    })
  }
}

const readRungCall = (json: Json): RungCall =>
  present({
    callId: json.text('callId'),
    recipientId: json.text('recipientId'),
    state: json.enum('state', states),
    endsAt: json.number('endsAt'),
    takenAt: json.optional.number('takenAt'),
    peerName: json.optional.text('peerName'),
    kind: json.optional.enum('kind', callKinds),
  })

const writeRungCall = ({ state, kind, ...call }: RungCall) => ({
  ...call,
  state: apiName(state),
  ...(kind && { kind: apiName(kind) }),
})
