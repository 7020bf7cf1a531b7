/*
 * Keeps the highlights of members and decides who may see and change them. A highlight does not
 * list its stories: each story carries the ids of the highlights that it is in, and Stories finds
 * them by that. Changes therefore edit the stories' ids and then let Stories remove what is
 * forgotten.
 */
import { datedId } from '../../kit/random'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { Stories, type Story } from './stories'

interface Highlight {
  readonly id: string
  readonly ownerId: string
  title: string
  readonly createdAt: number
}

/** What members keep of their stories. A highlight lasts as long as there is a story in it. */
export class Highlights {
  /**
   * In the order of creation, with restored ones at the end. One that has lost its last story
   * stays here, but is neither listed nor found.
   */
  #all: Highlight[] = []
  readonly #stories: Stories

  constructor(private readonly world: World) {
    this.#stories = world.part(Stories)
  }

  /** The latest first. */
  of(viewerId: string, ownerId: string) {
    const { id } = this.#stories.authorSeenBy(viewerId, ownerId)
    // The filter makes a new array, so reversing it leaves the order of the highlights as it was.
    return this.#all.filter(each => each.ownerId === id && this.#stories.keptIn(each.id).length > 0).reverse()
  }

  seenBy(viewerId: string, id: string): Highlight {
    const highlight = this.#find(id)
    this.#stories.authorSeenBy(viewerId, highlight.ownerId)
    return highlight
  }

  stories(viewerId: string, id: string): Story[] {
    return this.#stories.keptIn(this.seenBy(viewerId, id).id)
  }

  /**
   * The owner is the author of the first story; the others are not checked, so callers must pass
   * stories of the same author.
   */
  create(title: string, first: Story, ...more: Story[]): Highlight {
    const highlight = { id: datedId(Date.now()), ownerId: first.authorId, title, createdAt: Date.now() }
    this.#all.push(highlight)
    for (const story of [first, ...more]) story.highlightIds.push(highlight.id)
    return highlight
  }

  /** Brings back one that was deleted, with the stories that it kept. */
  restore(highlight: Highlight, stories: readonly Story[]) {
    this.#all.push(highlight)
    for (const each of stories) {
      this.#stories.restore(each)
      // Expects that the story no longer carries this id, as after a deletion; otherwise it would
      // be in there twice.
      each.highlightIds.push(highlight.id)
    }
  }

  rename(memberId: string, id: string, title: string) {
    const highlight = this.#ownedBy(memberId, id)
    highlight.title = title
    return highlight
  }

  delete(memberId: string, id: string) {
    this.#ownedBy(memberId, id)
    for (const story of this.#stories.keptIn(id)) this.#letGo(id, story)
    this.#all = this.#all.filter(each => each.id !== id)
    // Must come last: until the ids are gone, the stories still count as kept.
    this.#stories.removeForgotten()
  }

  put(memberId: string, id: string, storyId: string) {
    this.#ownedBy(memberId, id)
    const { highlightIds } = this.#stories.ownedBy(memberId, storyId)
    // Putting a story in twice changes nothing.
    if (!highlightIds.includes(id)) highlightIds.push(id)
  }

  takeOut(memberId: string, id: string, storyId: string) {
    this.#ownedBy(memberId, id)
    this.#letGo(id, this.#stories.ownedBy(memberId, storyId))
    this.#stories.removeForgotten()
  }

  record({ id, title, createdAt }: Highlight) {
    // The cover needs at least one story, so an empty highlight must not get here.
    const stories = this.#stories.keptIn(id)
    return {
      id,
      title,
      cover: this.world.storage.record(stories[0]!.mediaId),
      storiesCount: stories.length,
      createdAt: new Date(createdAt).toISOString(),
    }
  }

  #letGo(id: string, story: Story) {
    story.highlightIds = story.highlightIds.filter(each => each !== id)
  }

  #find(id: string) {
    const highlight = this.#all.find(each => each.id === id)
    // An empty highlight is not found even by its owner, so no story can be put into it any more.
    if (!highlight || this.#stories.keptIn(id).length === 0) throw new Refusal(404, 'not_found')
    return highlight
  }

  #ownedBy(memberId: string, id: string) {
    const highlight = this.#find(id)
    if (highlight.ownerId !== memberId) throw new Refusal(403, 'forbidden')
    return highlight
  }
}
