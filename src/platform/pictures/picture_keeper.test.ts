/*
 * Runs the picture keeper against caches in memory and a stubbed network, to see whose pictures
 * outlast a change of owner, a full phone, the limit on their number and a month. Showing a
 * picture hands over the storing as separate work, so the tests await that before they look at the
 * result.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { PictureKeeper } from './picture_keeper'

/** What a service worker stands on, as far as it keeps pictures. */
class MemoryCache {
  readonly pictures = new Map<string, Response>()
  /**
   * A body can be read only once, so each match hands out a copy and the kept one stays readable.
   */
  match = async (name: string | Request) => this.pictures.get(nameOf(name))?.clone()
  put = async (name: string, picture: Response) => void this.pictures.set(name, picture)
  /**
   * A Map lists names in the order they were first put; pruning relies on that to meet the oldest
   * first.
   */
  keys = async () => Array.from(this.pictures.keys(), name => new Request(name))
  delete = async (name: string | Request) => this.pictures.delete(nameOf(name))
}

const nameOf = (name: string | Request) => (typeof name === 'string' ? name : name.url)

const albums = new Map<string, MemoryCache>()

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['Date'] })
  vi.stubGlobal('caches', {
    open: async (name: string) => albums.get(name) ?? albums.set(name, new MemoryCache()).get(name),
    keys: async () => [...albums.keys()],
    delete: async (name: string) => albums.delete(name),
    match: async (name: string) => {
      for (const album of albums.values()) if (album.pictures.has(name)) return album.match(name)
      return undefined
    },
  })
  vi.stubGlobal('fetch', async () => new Response('a picture'))
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
  albums.clear()
})

test.each<[string, () => Promise<Response>, unknown[]]>([
  ['its address', async () => new Response('expired', { status: 403 }), [403, 'expired']],
  ['the network', () => Promise.reject(new TypeError('Failed to fetch')), [0, '']],
])("another account's face outlives %s", async (_, fetch, none) => {
  const keeper = new PictureKeeper()
  const show = async () => {
    const kept: Promise<void>[] = []
    const picture = await keeper.show(new Request('https://media.test/face?signed'), work => kept.push(work))
    await Promise.all(kept)
    return [picture.status, await picture.text()]
  }
  await keeper.changeOwners({ current: 'anna' })
  await show()
  vi.stubGlobal('fetch', fetch)
  // The album of boris lacks the face, so the failed load falls back on anna's. Without an owner,
  // all albums are searched before anything is loaded.
  for (const owners of [{ current: 'boris' }, {}]) {
    await keeper.changeOwners(owners)
    expect(await show()).toEqual([200, 'a picture'])
  }
  await keeper.changeOwners({ remaining: ['boris'] })
  expect(await show()).toEqual(none)
})

test('a phone too full to note who uses it next keeps none of their pictures for the last account', async () => {
  await new PictureKeeper().changeOwners({ current: 'anna' })
  const full = new DOMException('no', 'QuotaExceededError')
  // Only the owner's record exists by now. An album opened later could still store, and so would
  // betray a worker that took anna for the owner.
  for (const each of albums.values()) each.put = () => Promise.reject(full)
  await expect(new PictureKeeper().changeOwners({ current: 'boris' })).rejects.toBe(full)
  // The worker has begun anew.
  const kept: Promise<void>[] = []
  await new PictureKeeper().show(new Request('https://media.test/face?signed'), work => kept.push(work))
  await Promise.all(kept)
  expect([...albums.keys()].filter(name => name.startsWith('pictures of'))).toEqual([])
})

test('the latest 2,000 pictures are kept, for a month', async () => {
  const keeper = new PictureKeeper()
  await keeper.changeOwners({ current: 'anna' })
  const show = async (first: number, last: number) => {
    for (let i = first; i <= last; i++) {
      const kept: Promise<void>[] = []
      await keeper.show(new Request(`https://media.test/${i}?signed`), work => kept.push(work))
      await Promise.all(kept)
    }
  }
  const kept = () =>
    Array.from(albums.get('pictures of anna')!.pictures.keys(), name => Number(name.slice(19)))

  await show(1, 2100)
  // Pruning comes with the 1st picture and every 50th after it: the 2,051st leaves 2,000, and 49
  // more make 2,049.
  expect([kept().at(-1), kept().length > 2050, kept()[0]! > 1]).toEqual([2100, false, true])
  vi.setSystemTime(Date.now() + 31 * 24 * 60 * 60 * 1000)
  await show(2101, 2150)
  // The 2,101st prunes again: 50 go as surplus, the other old ones for their age.
  expect(kept()[0]).toBe(2101)
})
