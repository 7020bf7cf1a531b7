import type { CaptureCoordinator } from '@/core/livekit/capture_coordinator'
import type { CallsRepository } from '../../data/calls_repository'
import type { CallMedia } from '../../domain/call_media'
import type { CallEnding } from './call_ends'
import type { Farewells } from './farewells'

export interface CallNeeds {
  readonly memberId: string
  readonly service: Pick<CallsRepository, 'create' | 'accept' | 'ready' | 'heartbeat' | 'ringing' | 'get'>
  /** Tells the service, whatever becomes of the line and of the app. Settles when it has heard. */
  readonly sayEnd: (end: CallEnding) => Promise<unknown>
  readonly farewells: Farewells
  readonly makeMedia: () => Promise<CallMedia>
  readonly capture: Pick<CaptureCoordinator, 'reserveForCall'>
  /** In milliseconds, as the service says at that moment. */
  readonly limits: () => { readonly ringTimeoutMs: number; readonly heartbeatIntervalMs: number }
  /** Has the member asked before something else ends the call, until the returned function is called. */
  readonly askBeforeEnd: () => () => void
  /** There is a call: the member sees it at once, also when the app has just been opened. */
  readonly begun: () => void
  /** Whether this phone can talk at all. */
  readonly canTalk: boolean
}
