/*
 * Checks two promises without a running service: that paging holds while the list changes under
 * the reader, and that a block undoes what tied two members together. Both work directly on the
 * objects in memory.
 */
import { expect, test } from 'vitest'
import { pageAfter } from '../../kit/paging'
import { Chance } from '../../kit/random'
import { World } from '../../world'
import { Posts } from '../posts/posts'
import { Links, placeOf } from './links'

test('a list that changes while it is read shows no row twice and skips none', () => {
  const followers = new Links()
  const chance = new Chance(1)
  for (let id = 0; id < 100; id++) followers.add(String(id), 'star')

  const gone = new Set<string>()
  const read: string[] = []
  let cursor: string | undefined
  do {
    const page = pageAfter(followers.to('star'), cursor, placeOf, 7)
    read.push(...page.items.map(([id]) => id))
    cursor = page.nextCursor ?? undefined
    // One joins and one leaves after each page, so the list stays at 100 while its rows shift
    // under the cursor.
    followers.add(`late ${read.length}`, 'star')
    const [leaves] = chance.pick(followers.to('star'))
    followers.remove(leaves, 'star')
    gone.add(leaves)
  } while (cursor)

  expect(new Set(read).size).toBe(read.length)
  // Rows that left may or may not have been read, so only the originals that stayed are required;
  // late arrivals may be missing.
  const stayed = Array.from({ length: 100 }, (_, id) => String(id)).filter(id => !gone.has(id))
  expect(read).toEqual(expect.arrayContaining(stayed))
})

test('a block parts two members and takes the traces of one off the posts of the other', () => {
  const world = new World()
  const [anna, boris] = ['anna', 'boris'].map(id =>
    world.members.add({ id, email: `${id}@tavo.test`, displayName: id, username: id }),
  )
  const { relations } = world
  const posts = world.part(Posts)
  const post = {
    id: '1',
    authorId: 'anna',
    mediaIds: [],
    caption: null,
    hashtags: [],
    location: null,
    tagIds: ['boris'],
    likes: new Set(['boris', 'clara']),
    comments: [{ id: '2', authorId: 'boris', text: 'Hi', createdAt: 0, likes: new Set<string>() }],
    saves: new Set<string>(),
    sharesCount: 0,
    viewsCount: 0,
    createdAt: 0,
  }
  posts.add(post)
  relations.follow('anna', boris!)
  relations.follow('boris', anna!)

  relations.block('anna', 'boris')
  expect(relations.canSee('boris', anna!)).toBe(false)
  expect(relations.canSee('anna', boris!)).toBe(false)
  // Clara's like shows that only the traces of Boris go. The object added above is looked at
  // again, so the change must happen in place.
  expect(post).toMatchObject({ tagIds: [], likes: new Set(['clara']), comments: [] })

  relations.unblock('anna', 'boris')
  // Both followed each other before, and lifting the block brings neither follow back.
  expect(relations.between('anna', 'boris')).toEqual({
    follow: 'none',
    followsYou: false,
    blockedByYou: false,
  })
})
