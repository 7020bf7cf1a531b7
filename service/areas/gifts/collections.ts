/*
 * Keeps the gifts members have received and the choice each of them shows on the profile. Entries
 * stand in one list for all owners, and the choice is a separate list of entry ids for each owner,
 * so whatever removes an entry has both to think of. Changes made by give, feature and remove are
 * announced over realtime with the owner's id. What goes out is built on reading: an entry names
 * its gift, and definition adds the catalogue data, addresses and measures of the files.
 */
import { createHash } from 'node:crypto'
import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'
import { pageAfter } from '../../kit/paging'
import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'
import { type GiftName, gifts } from './catalogue'

/**
 * The sender is null when none was named, or once that member has left. The time is in
 * milliseconds.
 */
interface Entry {
  id: string
  ownerId: string
  senderId: string | null
  gift: GiftName
  createdAt: number
}

const parts = {
  cover: ['cover.webp', 'image/webp'],
  animation: ['animation.webp', 'image/webp'],
  audio: ['sound.m4a', 'audio/mp4'],
} as const
type Part = keyof typeof parts

const side = 480
const mostFeatured = 6

const pathOf = (gift: GiftName, part: Part) =>
  fileURLToPath(new URL(`files/${gift}/${parts[part][0]}`, import.meta.url))

/** Of the files by their paths. They are the same in every world, so each is read once. */
const measures = new Map<string, { sha256: string; size: number }>()

/**
 * Reads the whole file at its first use, and blocks while doing so. A file changed later keeps its
 * first hash and size until the process ends.
 */
function measure(path: string) {
  let known = measures.get(path)
  if (!known) {
    const content = readFileSync(path)
    known = { sha256: createHash('sha256').update(content).digest('hex'), size: content.length }
    measures.set(path, known)
  }
  return known
}

/** What members have received, and what of it they show. */
export class Collections {
  /** The latest first. */
  #entries: Entry[] = []
  /** By owner, the latest chosen last. */
  readonly #featured = new Map<string, string[]>()

  constructor(private readonly world: World) {
    for (const { name } of gifts)
      for (const part of ['cover', 'animation', 'audio'] as const)
        world.storage.add({
          id: this.#fileId(name, part),
          kind: part === 'audio' ? 'AUDIO' : 'IMAGE',
          file: { path: pathOf(name, part), mimeType: parts[part][1] },
        })
    // A member who leaves takes the received gifts along. Those he sent stay with their owners but
    // lose the sender, so that view does not ask for a member who is gone.
    world.news.on('leaving', ({ id }) => {
      this.#entries = this.#entries
        .filter(each => each.ownerId !== id)
        .map(each => (each.senderId === id ? { ...each, senderId: null } : each))
    })
  }

  give(ownerId: string, gift: GiftName, senderId: string | null, at = Date.now()) {
    const entry = { id: crypto.randomUUID(), ownerId, senderId, gift, createdAt: at }
    // Sorted on each gift, because the time given may lie in the past. At equal times the new one
    // stays in front, as the sort is stable.
    this.#entries = [entry, ...this.#entries].sort((a, b) => b.createdAt - a.createdAt)
    // Owner and sender both hear of it. The Set tells somebody who gave to himself just once, and
    // a null sender is passed over.
    for (const id of new Set([ownerId, senderId])) if (id) this.#tell(id, ownerId)
    return entry
  }

  page(ownerId: string, cursor?: string) {
    const own = this.#entries.filter(each => each.ownerId === ownerId)
    // The id joins the time in the key, so two gifts of the same millisecond are still told apart.
    const page = pageAfter(own, cursor, ({ createdAt, id }) => `${createdAt} ${id}`)
    return { ...page, items: page.items.map(each => this.view(each)) }
  }

  featured(ownerId: string) {
    const ids = this.#featured.get(ownerId) ?? []
    // An id without an entry is dropped silently.
    const items = ids.flatMap(id => this.#entries.find(each => each.id === id) ?? [])
    return { items: items.map(({ id, gift }) => ({ id, gift: this.definition(gift) })) }
  }

  feature(ownerId: string, id: string, isShown: boolean) {
    const entry = this.#own(ownerId, id)
    // The gift itself is taken out before counting. With six shown, a seventh is refused, but
    // showing one of the six again finds five others and merely moves it to the end.
    const others = (this.#featured.get(ownerId) ?? []).filter(each => each !== entry.id)
    if (isShown && others.length >= mostFeatured)
      throw new Refusal(409, 'profile_gifts_limit', { limit: mostFeatured })
    this.#featured.set(ownerId, isShown ? [...others, entry.id] : others)
    this.#tell(ownerId, ownerId)
  }

  remove(ownerId: string, id: string) {
    const entry = this.#own(ownerId, id)
    this.#entries = this.#entries.filter(each => each !== entry)
    // Taken out of the shown ones too, or it would go on using up one of the six places.
    this.#featured.set(
      ownerId,
      (this.#featured.get(ownerId) ?? []).filter(each => each !== id),
    )
    this.#tell(ownerId, ownerId)
  }

  definition(name: GiftName) {
    // The catalogue's name goes out as the id, and the rest of its fields as they are, a null
    // price included.
    const { name: id, ...gift } = gifts.find(each => each.name === name)!
    const file = (part: Part) => ({
      url: this.world.storage.address(`/media/${this.#fileId(name, part)}`),
      ...measure(pathOf(name, part)),
    })
    return {
      id,
      ...gift,
      width: side,
      height: side,
      cover: file('cover'),
      animation: file('animation'),
      audio: file('audio'),
    }
  }

  view({ id, ownerId, senderId, gift, createdAt }: Entry) {
    const { members } = this.world
    return {
      id,
      ownerId,
      createdAt: new Date(createdAt).toISOString(),
      gift: this.definition(gift),
      sender: senderId && members.summary(members.get(senderId)),
    }
  }

  /**
   * The constructor stores the files under these ids and definition builds addresses from them, so
   * both must get them here.
   */
  #fileId(name: GiftName, part: Part) {
    return `gift-${name}-${part}`
  }

  /**
   * Somebody else's gift is refused just like one that does not exist, so the answer does not tell
   * which it was.
   */
  #own(ownerId: string, id: string) {
    const entry = this.#entries.find(each => each.id === id && each.ownerId === ownerId)
    if (!entry) throw new Refusal(404, 'not_found')
    return entry
  }

  #tell(memberId: string, ownerId: string) {
    this.world.realtime.emit(memberId, 'gifts:collection', { ownerId })
  }
}
