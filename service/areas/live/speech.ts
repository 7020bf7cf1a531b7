/*
 * Remembers, for each member in each stream, whether all lines or only those of chosen authors are
 * to be read out. Both setters start from the stored wish, or from the default of nobody, and
 * store a changed copy.
 */
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import type { Stream } from './streams'

interface Heard {
  readonly all: boolean
  readonly userIds: readonly string[]
}

const mostVoiced = 20

/** Whose lines in the chat are read out to a member on stage, by their phone. */
export class Speech {
  /** By stream and member. */
  readonly #wishes = new Map<string, Heard>()

  constructor(world: World) {
    world.news.on('leaving', ({ id }) => {
      // Replacing the value of a key that exists does not make the loop over the map visit it
      // again.
      for (const [key, { all, userIds }] of this.#wishes)
        this.#wishes.set(key, { all, userIds: userIds.filter(each => each !== id) })
    })
  }

  of({ id }: Stream, memberId: string): Heard {
    return this.#wishes.get(`${id} ${memberId}`) ?? { all: false, userIds: [] }
  }

  setAll(stream: Stream, memberId: string, all: boolean) {
    this.#set(stream, memberId, { ...this.of(stream, memberId), all })
  }

  setVoiced(stream: Stream, memberId: string, authorId: string, isVoiced: boolean) {
    const wish = this.of(stream, memberId)
    const others = wish.userIds.filter(each => each !== authorId)
    // The author is left out of the count, so with 20 voiced one of them can be set again, while a
    // 21st is refused.
    if (isVoiced && others.length >= mostVoiced) throw new Refusal(409, 'voiced_full', { limit: mostVoiced })
    this.#set(stream, memberId, { ...wish, userIds: isVoiced ? [...others, authorId] : others })
  }

  #set({ id }: Stream, memberId: string, wish: Heard) {
    this.#wishes.set(`${id} ${memberId}`, wish)
  }
}
