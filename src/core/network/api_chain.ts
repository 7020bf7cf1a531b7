import { chain, type Send } from '@/platform/http/http'
import { type AccessTokens, authenticate } from './steps/authenticate'
import { bindToSession, type Lease } from './steps/bind_to_session'
import { introduce } from './steps/introduce'
import { noticeOutdated } from './steps/notice_outdated'
import { observe } from './steps/observe'
import { repeat } from './steps/repeat'

interface Setting {
  readonly network: Send
  readonly language: () => string
  readonly markOutdated: () => void
  /** For requests that belong to one sign-in. */
  readonly lease?: Lease
  /** For requests in the member's name. */
  readonly tokens?: AccessTokens
}

/** The road of every request to the service. What stands below `repeat` happens on each attempt. */
export function apiChain({ network, language, markOutdated, lease, tokens }: Setting): Send {
  return chain(
    [
      noticeOutdated(markOutdated),
      introduce(language),
      ...(tokens ? [authenticate(tokens)] : []),
      repeat,
      ...(lease ? [bindToSession(lease)] : []),
      observe,
    ],
    network,
  )
}
