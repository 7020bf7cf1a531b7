import { albumOf, albums, withRoom } from './seen_pictures'

export interface PictureOwners {
  /** The account whose pictures are shown from now on. Without one, pictures are shown and not kept. */
  readonly current?: string
  /** The only accounts whose pictures stay on the phone. Absent: all. */
  readonly remaining?: readonly string[]
}

const mostPictures = 2_000
const longest = 30 * 24 * 60 * 60 * 1000
const picturesBetweenPrunings = 50

/**
 * The service worker's pictures: each is kept under its address without the signature, which is another one in
 * every answer of the service.
 */
export class PictureKeeper {
  #owner: Promise<string | undefined> | undefined
  // The first one prunes what many short lives of the service worker have left.
  #untilPruning = 1

  async changeOwners({ current, remaining }: PictureOwners): Promise<void> {
    this.#owner = Promise.resolve(current)
    const record = await caches.open(ownerRecord)
    // A full phone may have no room for the next name: by the old one, pictures would go to another account.
    await record.delete(ownerRecord)
    if (remaining) {
      const staying = remaining.map(albumOf)
      const leaving = (await albums()).filter(name => !staying.includes(name))
      await Promise.all(leaving.map(name => caches.delete(name)))
    }
    if (current !== undefined) await withRoom(() => record.put(ownerRecord, new Response(current)))
  }

  /** The phone's copy, if there is one. `meanwhile` lets the service worker live until a new one is kept. */
  async show(request: Request, meanwhile: (work: Promise<void>) => void): Promise<Response> {
    const { origin, pathname } = new URL(request.url)
    const name = origin + pathname
    const owner = await (this.#owner ??= readOwner())
    if (owner === undefined) return (await caches.match(name)) ?? load(request)
    const album = await caches.open(albumOf(owner))
    const kept = await album.match(name)
    if (kept) return kept
    // A page may show pictures that it may not read, but those cannot be kept: so this asks for one that can be read.
    const picture = await load(request.url, { mode: 'cors', credentials: 'omit', signal: request.signal })
    // The face of another account of this phone: nobody here can learn its next address, but that account has it.
    if (!picture.ok) return (await caches.match(name)) ?? picture
    meanwhile(this.#keep(album, name, picture.clone()))
    return picture
  }

  async #keep(album: Cache, name: string, picture: Response) {
    try {
      const headers = { 'content-type': picture.headers.get('content-type') ?? '', [keptAt]: `${Date.now()}` }
      await album.put(name, new Response(picture.body, { headers }))
      if (--this.#untilPruning > 0) return
      this.#untilPruning = picturesBetweenPrunings
      const oldestFirst = await album.keys()
      const surplus = oldestFirst.length - mostPictures
      for (const [place, each] of oldestFirst.entries()) {
        if (place >= surplus && !(await isOld(album, each))) return
        await album.delete(each)
      }
    } catch {
      // The phone is full, or the picture was given up halfway. It is shown all the same.
    }
  }
}

/** Without a network there is no picture. The page shows that; for the service worker it is no failure. */
const load = (...request: Parameters<typeof fetch>) => fetch(...request).catch(() => Response.error())

export function isSignedPicture({ destination, url }: Request): boolean {
  return destination === 'image' && new URL(url).searchParams.has('X-Amz-Signature')
}

const keptAt = 'kept-at'

async function isOld(album: Cache, name: Request) {
  const picture = await album.match(name)
  return Date.now() - Number(picture?.headers.get(keptAt)) > longest
}

const ownerRecord = '/picture-owner'

async function readOwner(): Promise<string | undefined> {
  return (await (await caches.open(ownerRecord)).match(ownerRecord))?.text()
}
