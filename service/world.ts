import { Accounts, type Invitation } from './accounts'
import type { AppConfig } from './app_config'
import { Inbox } from './inbox'
import { Logins } from './logins'
import { Uploads } from './media'
import { type Member, Members } from './members'
import { Posts } from './posts'
import { Presence } from './presence'
import { Realtime } from './realtime'
import { Relations } from './relations'
import { Storage } from './storage'
import { Stories } from './stories'
import { Streams } from './streams'

const month = 30 * 24 * 3600 * 1000

/** Everything that the service knows, in memory; each area keeps its own part. */
export class World {
  readonly storage = new Storage()
  readonly uploads = new Uploads(this.storage)
  readonly members = new Members(this.storage)
  readonly logins: Logins
  readonly realtime: Realtime
  readonly invitations = new Map<string, Invitation>()
  readonly accounts = new Accounts(this)
  readonly relations = new Relations(this)
  readonly presence: Presence
  readonly posts = new Posts(this)
  readonly stories = new Stories(this)
  readonly streams = new Streams(this)
  readonly inbox = new Inbox()

  constructor(
    readonly config: AppConfig,
    accessSeconds: number,
    /** Says something to whoever watches the terminal. */
    readonly tell: (line: string) => void,
  ) {
    this.logins = new Logins(accessSeconds, tell)
    this.realtime = new Realtime(token => this.logins.memberOf(token), tell)
    this.presence = new Presence(this)
  }

  /** Changes a record, with all that follows from it. */
  change(member: Member, fields: Partial<Omit<Member, 'id'>>) {
    const before = { ...member }
    this.members.change(member, fields)
    if (before.isPrivate && !member.isPrivate) this.relations.approveAll(member.id)
    if (before.showActivity !== member.showActivity) this.presence.tell(member.id)
    if (before.hasTavoPlus !== member.hasTavoPlus) {
      const expiresAt = new Date(Date.now() + (member.hasTavoPlus ? month : 0)).toISOString()
      this.realtime.emit(member.id, 'subscription:changed', { expiresAt })
    }
  }

  remove(member: Member) {
    this.logins.closeAll(member.id)
    for (const socket of this.realtime.socketsOf(member.id)) socket.disconnect()
    for (const part of [this.relations, this.posts, this.stories, this.streams]) part.forget(member.id)
    this.members.remove(member)
  }
}
