import { EventEmitter } from 'node:events'
import { type Holder, Logins } from './areas/accounts/logins'
import { AppConfig } from './areas/app_config/app_config'
import { Storage } from './areas/media/storage'
import { type Member, Members } from './areas/people/members'
import { Relations } from './areas/people/relations'
import { Realtime } from './areas/realtime/realtime'

/** What one member did that another may want to know. */
export interface Deed {
  readonly type:
    | 'POST_LIKE'
    | 'COMMENT_LIKE'
    | 'POST_COMMENT'
    | 'COMMENT_REPLY'
    | 'POST_TAG'
    | 'STORY_TAG'
    | 'FOLLOW'
    | 'FOLLOW_REQUEST'
    | 'FOLLOW_ACCEPTED'
  readonly byId: string
  readonly toId: string
  readonly postId?: string
  readonly commentId?: string
  readonly storyId?: string
}

/** What areas hear of each other. */
interface News {
  did: [Deed]
  /** All deeds with these fields are taken back. */
  undid: [Partial<Deed>]
  changed: [member: Member, before: Member]
  /** Told while the member is still in the list of members. */
  leaving: [member: Member]
  blocked: [byId: string, id: string]
  /** The member has signed out or was shut out: whatever that phone still holds ends, too. */
  loginEnded: [login: Holder]
}

interface Settings {
  /** The life of an access token. */
  accessSeconds?: number
  /** Says something to whoever watches the terminal. */
  tell?: (line: string) => void
  /** Reaches phones that are closed, too: their browsers must reach the push server of their maker. */
  webPush?: boolean
}

/** Everything that the service knows, in memory: the ground that all areas stand on, and each area's own part. */
export class World {
  readonly tell: (line: string) => void
  readonly webPush: boolean
  readonly news = new EventEmitter<News>()
  readonly config = new AppConfig()
  readonly storage = new Storage()
  readonly members = new Members(this.storage)
  readonly logins: Logins
  /** The live lines to the phones of all members. */
  readonly realtime: Realtime
  /** Who stands how to whom, and who may see whom. */
  readonly relations: Relations
  readonly #parts = new Map<unknown, object>()

  constructor({ accessSeconds = 900, tell = () => {}, webPush = false }: Settings = {}) {
    // Any number of areas listens.
    this.news.setMaxListeners(0)
    this.tell = tell
    this.webPush = webPush
    this.logins = new Logins(accessSeconds, tell, login => this.news.emit('loginEnded', login))
    this.realtime = new Realtime(this)
    this.relations = new Relations(this)
  }

  /** An area's own state: one in each world, made when somebody first asks for it. */
  part<T extends object>(Part: new (world: World) => T): T {
    let part = this.#parts.get(Part) as T | undefined
    if (!part) {
      part = new Part(this)
      this.#parts.set(Part, part)
    }
    return part
  }

  /** Changes a member's record, and tells the areas of it. */
  change(member: Member, fields: Partial<Omit<Member, 'id'>>) {
    const before = { ...member }
    this.members.change(member, fields)
    this.news.emit('changed', member, before)
  }

  remove(member: Member) {
    this.logins.closeAll(member.id)
    this.news.emit('leaving', member)
    this.members.remove(member)
  }
}
