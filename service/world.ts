import { Accounts, type Invitation } from './accounts'
import type { AppConfig } from './app_config'
import { Logins } from './logins'
import { Members } from './members'
import { Realtime } from './realtime'
import { Storage } from './storage'

/** Everything that the service knows, in memory; each area keeps its own part. */
export class World {
  readonly storage = new Storage()
  readonly members = new Members(this.storage)
  readonly logins: Logins
  readonly realtime: Realtime
  readonly invitations = new Map<string, Invitation>()
  readonly accounts = new Accounts(this)

  constructor(
    readonly config: AppConfig,
    accessSeconds: number,
    /** Says something to whoever watches the terminal. */
    readonly tell: (line: string) => void,
  ) {
    this.logins = new Logins(accessSeconds, tell)
    this.realtime = new Realtime(token => this.logins.memberOf(token), tell)
  }
}
