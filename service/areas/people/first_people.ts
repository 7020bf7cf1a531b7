import { Chance } from '../../kit/random'
import type { World } from '../../world'
import { Album } from '../media/album'
import { firstMembers, crowd as manyMore } from './first_members'
import type { Member } from './members'

/** Who is there from the start, for the other areas to give them something to do. */
export interface FirstPeople {
  /** The member as whom whoever tries the app signs in. */
  readonly host: Member
  /** All who have a name and a face, the host first. */
  readonly people: readonly Member[]
  /** Those whom the host follows. */
  readonly friends: readonly Member[]
  /** The ids of very many others. */
  readonly crowd: readonly string[]
}

/** Each time the same people, who stand to the host in every relation there is. */
export function firstPeople({ members, relations, storage }: World): FirstPeople {
  const { follows, requests, blocks } = relations
  const chance = new Chance(7)
  const album = new Album(storage, new Chance(11))
  const people = firstMembers(chance).map(each => members.add({ ...each, avatarId: album.face(each.gender) }))
  const crowd = manyMore.map(each => members.add(each).id)
  const named = (username: string) => members.find(username)!.id

  const host = people[0]!
  const blocked = named('roman.d')
  const blocker = named('denis.khan')
  const asked = named('ingrid.solberg')
  const strangers = ['hana.novak', 'ruslan.tagirov', 'emily.carter', 'lea.fontaine', 'yuki.tanaka'].map(named)
  const apart = new Set([host.id, blocked, blocker, asked, ...strangers])
  const friends = people.filter(each => !apart.has(each.id))

  blocks.add(host.id, blocked)
  blocks.add(blocker, host.id)
  requests.add(host.id, asked)
  for (const each of friends) follows.add(host.id, each.id)
  for (const each of chance.sample(friends, 30)) follows.add(each.id, host.id)
  for (const id of crowd.slice(0, 60)) follows.add(id, host.id)
  for (const id of [named('emily.carter'), ...crowd.slice(60, 90)]) requests.add(id, host.id)
  for (const id of crowd) follows.add(id, named('eva.chernova'))
  for (const one of friends)
    for (const other of chance.sample(friends, 12)) if (one !== other) follows.add(one.id, other.id)
  return { host, people, friends, crowd }
}
