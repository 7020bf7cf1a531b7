import { chain, type HttpAnswer, type Send, type Step } from '@/platform/http/http'
import type { ServiceClock } from './service_clock'
import { afterNews } from './steps/after_news'
import { type AccessTokens, authenticate } from './steps/authenticate'
import { bindToSession, type Lease } from './steps/bind_to_session'
import { giveUpWhen } from './steps/give_up_when'
import { hearRefusals } from './steps/hear_refusals'
import { introduce } from './steps/introduce'
import { repeat } from './steps/repeat'
import { trace } from './steps/trace'

export interface ApiSession {
  readonly lease?: Lease
  /** For requests in the member's name. */
  readonly tokens?: AccessTokens
}

interface Surroundings {
  readonly network: Send
  /** Ends what is under way, and takes nothing new. */
  readonly closed: AbortSignal
  readonly language: () => string
  readonly isOffline: () => boolean
  readonly refused: (refusal: HttpAnswer) => void
  readonly clock: ServiceClock
  readonly session?: ApiSession | undefined
}

/** The road of every request to the service. What comes after `repeat` happens on each attempt. */
export function apiChain({
  network,
  closed,
  language,
  isOffline,
  refused,
  clock,
  session,
}: Surroundings): Send {
  const steps: (Step | undefined)[] = [
    afterNews,
    giveUpWhen(closed),
    hearRefusals(refused),
    introduce(language),
    session?.tokens && authenticate(session.tokens),
    repeat(isOffline),
    session?.lease && bindToSession(session.lease),
    trace,
    clock.follow,
  ]
  return chain(
    steps.filter(step => step !== undefined),
    network,
  )
}
