import { plain } from '../../kit/plain'
import type { Member } from './members'

/** How well a member fits what was typed: 0 not at all. */
function closeness({ displayName, username }: Member, wanted: string) {
  if (username === wanted.replace(/^@/, '')) return 4
  if (wanted.startsWith('@')) return username.startsWith(wanted.slice(1)) ? 3 : 0
  const name = plain(displayName)
  if (name.startsWith(wanted) || username.startsWith(wanted)) return 3
  if (name.includes(` ${wanted}`)) return 2
  return name.includes(wanted) || username.includes(wanted) ? 1 : 0
}

/** Those who fit, the closest first. */
export function membersLike(members: Iterable<Member>, typed: string): Member[] {
  const wanted = plain(typed)
  return Array.from(members, member => ({ member, score: closeness(member, wanted) }))
    .filter(({ score }) => score > 0)
    .sort((a, b) => b.score - a.score)
    .map(({ member }) => member)
}
