import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'

/** Whom a block keeps away, or a private account, is in nobody's picture. */
export function checkTags({ members, relations }: World, authorId: string, tagIds: readonly string[]) {
  for (const id of tagIds) {
    if (!members.find(id) || relations.isBlocked(authorId, id)) throw new Refusal(403, 'cannot_tag')
    if (!relations.canSee(id, members.get(authorId))) throw new Refusal(403, 'tag_cannot_see')
  }
}
