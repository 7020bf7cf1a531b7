import type { Participant } from './participant'

export type Source = 'camera' | 'microphone'

/** The right of one member to be in one room, and how good their line to it is. */
export class Pass {
  readonly token = crypto.randomUUID()
  participant: Participant | undefined
  /** The share of packets that get lost, each way. */
  loss = 0
  #cutUntil = 0

  constructor(
    readonly room: string,
    readonly member: string,
    public sends: readonly Source[],
  ) {}

  get isCut() {
    return Date.now() < this.#cutUntil
  }

  loses() {
    return this.isCut || Math.random() < this.loss
  }

  cut(ms: number) {
    this.#cutUntil = Date.now() + ms
    this.participant?.hangUp()
  }
}
