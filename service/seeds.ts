/*
 * Builds the starting world: people with faces, a crowd of 10,000, their ties to the host and to
 * one another, then posts, stories, streams, presence, unread counts and invitations. One seeded
 * source of chance is handed through the steps, so their order matters: a draw added early shifts
 * those that follow. Members come first, because ties and posts are made from their ids.
 */
import { Album } from './album'
import { crowd as crowdOf, firstMembers } from './first_members'
import { firstPosts, firstStories, firstStream } from './first_posts'
import type { Member } from './members'
import { Chance } from './random'
import type { World } from './world'

const year = 365 * 24 * 3600 * 1000

/** Fills a new world, each time with the same people, who stand to the host in every relation there is. */
export function populate(world: World): { host: Member; invitation: string } {
  const { members, relations, posts, stories, streams, inbox, presence } = world
  const { follows, requests, blocks } = relations
  const chance = new Chance(7)
  const album = new Album(world.storage)
  const people = firstMembers(chance).map(each => members.add({ ...each, avatarId: album.face(each.gender) }))
  const crowd = crowdOf(chance, 10_000).map(each => members.add(each).id)
  const named = (username: string) => members.find(username)!.id

  const host = people[0]!
  const blocked = named('roman.d')
  const blocker = named('denis.khan')
  const asked = named('ingrid.solberg')
  const strangers = ['hana.novak', 'ruslan.tagirov', 'emily.carter', 'lea.fontaine', 'yuki.tanaka'].map(named)
  // Whoever stands in a special relation to the host is kept out of the friends, since the host
  // follows all of those.
  const apart = new Set([host.id, blocked, blocker, asked, ...strangers])
  const friends = people.filter(each => !apart.has(each.id))

  blocks.add(host.id, blocked)
  blocks.add(blocker, host.id)
  requests.add(host.id, asked)
  for (const each of friends) follows.add(host.id, each.id)
  for (const each of chance.sample(friends, 30)) follows.add(each.id, host.id)
  for (const id of crowd.slice(0, 60)) follows.add(id, host.id)
  // Places 0 to 59 of the crowd follow the host and 60 to 89 have merely asked, so nobody in the
  // crowd does both.
  for (const id of [named('emily.carter'), ...crowd.slice(60, 90)]) requests.add(id, host.id)
  for (const id of crowd) follows.add(id, named('eva.chernova'))
  for (const one of friends)
    for (const other of chance.sample(friends, 12)) if (one !== other) follows.add(one.id, other.id)

  const friendIds = friends.map(each => each.id)
  for (const each of people) posts.add(...firstPosts(chance, album, each, friendIds, crowd))
  for (const each of friends.slice(0, 42)) stories.add(...firstStories(chance, album, each, host.id))
  for (const each of chance.sample(friends, 11))
    streams.add(firstStream(chance, album, each, chance.happens(0.3) ? [chance.pick(friendIds)] : []))

  // A fiftieth of a year is 7.3 days, so the last visit lies within about a week, even for those
  // online.
  for (const { id } of people)
    presence.set(id, {
      online: chance.happens(0.2),
      lastSeenAt: new Date(Date.now() - chance.below(year / 50)).toISOString(),
    })
  inbox.notifications.set(host.id, 12)
  inbox.conversations.set(
    host.id,
    [3, 1, 24].map(unreadCount => ({
      conversationId: chance.uuid(),
      unreadCount,
      unreadRevision: unreadCount,
    })),
  )

  const invite = (
    code: string,
    inviterId: string | null,
    usesLeft = 1_000_000,
    expiresAt = Date.now() + year,
  ) => world.invitations.set(code, { code, inviterId, usesLeft, expiresAt })
  invite('TAVOGOLD', host.id)
  invite('FROMTAVO', null)
  invite('LASTYEAR', host.id, 5, Date.now() - year)
  invite('ALLTAKEN', host.id, 0)
  // The world keeps this code as TAVOGOLD, without the dash.
  return { host, invitation: 'TAVO-GOLD' }
}
