import type { Way } from './kinds'
import type { Member, Service } from './service'

/** Something that a member has sent in a run. */
export interface Thing {
  /** Of its parcel, where the run can give one. */
  readonly id: string
  readonly by: Member
  readonly way: Way
  /** Stands in the thing itself, if that has any words. */
  readonly name: string
  /** What it alone is done to, if there is such a thing: a stream, a case, a member. */
  target: string
}

/** A world in which two members, who use one phone in turn, find all that something can be done to. */
export class Scene {
  /** Sees what others see, and as an admin what the staff see. */
  readonly nino: Member
  readonly members: Readonly<Record<'anna' | 'boris', Member>>
  /** In the order of the taps. */
  things: readonly Thing[] = []
  #names = 0
  readonly chatId: string
  readonly postId: string
  readonly storyId: string
  readonly streamId: string
  /** By the id of a member: what they have shared before. */
  readonly #messages: Record<string, string> = {}
  readonly #stories: Record<string, string> = {}

  constructor(readonly service: Service) {
    const fields = { role: 'ADMIN', hasTavoPlus: true, coins: 100_000 }
    const join = (name: string) => service.join(name, fields)
    const [anna, boris] = [join('anna'), join('boris')]
    this.members = { anna, boris }
    this.nino = join('nino')
    const authorId = this.nino.id
    this.postId = service.control('POST', 'posts', { authorId, count: 1, kind: 'photo' })[0]
    this.storyId = service.control('POST', 'stories', { authorId })[0]
    this.streamId = this.stream(authorId).id
    for (const [from, to] of [
      [anna.id, boris.id],
      [boris.id, anna.id],
    ] as const) {
      this.#messages[from] = service.control('POST', 'messages', { from, to, text: 'First' })[0]
      this.#stories[from] = service.control('POST', 'stories', { authorId: from })[0]
    }
    this.chatId = this.chatWith(boris, anna)
  }

  thing(by: Member, way: Way): Thing {
    const number = `${++this.#names}`.padStart(3, '0')
    return { id: crypto.randomUUID(), by, way, name: `${way} ${by.name} ${number}`, target: '' }
  }

  /** Notes that something is sent, now or once more. */
  put(thing: Thing) {
    if (!this.things.includes(thing)) this.things = [...this.things, thing]
  }

  stream = (hostId: string) => this.service.control('POST', 'streams', { hostId })
  caseAbout = (memberId: string): string => this.service.control('POST', 'cases/about', { memberId }).id
  somebody = () => this.service.join('Somebody')
  seen = (path: string, as = this.nino) => this.service.as(as, 'GET', path)
  listed = (path: string, next?: string) => this.service.list(this.nino, path, next)

  messageOf = ({ id }: Member) => this.#messages[id]!
  storyOf = ({ id }: Member) => this.#stories[id]!
  chatWith = (one: Member, other: Member): string =>
    this.service.as(one, 'POST', 'chats/direct', { userId: other.id }).id

  /** What somebody else finds in a chat with this member, the oldest first. */
  said(by: Member, to = by === this.members.anna ? this.members.boris : this.members.anna) {
    return this.service
      .list(to, `chats/${this.chatWith(to, by)}/messages`, 'before')
      .filter(({ senderId, deletedAt, kind }) => senderId === by.id && !deletedAt && kind !== 'CALL')
      .reverse()
  }
}
