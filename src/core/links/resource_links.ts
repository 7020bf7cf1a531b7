import { FormatError } from '../json'

const idPattern = /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i

/** The public links to one kind of thing: a base, a slash and the thing's id. */
export class ResourceLinks {
  readonly #base: string
  readonly origin: string

  constructor({ protocol, origin, pathname, href }: URL) {
    const isPlain = href === origin + pathname
    if (protocol !== 'https:' || !isPlain) throw new FormatError('Invalid public link base')
    this.#base = href.replace(/\/+$/, '')
    this.origin = origin
  }

  urlOf(id: string): string {
    if (!idPattern.test(id)) throw new TypeError('A link needs a valid id')
    return `${this.#base}/${id}`
  }

  /** The id that a link names; undefined for any other address. */
  idFrom({ href }: URL): string | undefined {
    const id = href.slice(this.#base.length + 1)
    return idPattern.test(id) && href === this.urlOf(id) ? id.toLowerCase() : undefined
  }
}
