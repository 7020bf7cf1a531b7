import { Refusal } from '../../kit/refusal'
import type { World } from '../../world'

/** Nobody can be tagged who has blocked the author or was blocked by them, or who cannot see their account. */
export function checkTags({ members, relations }: World, authorId: string, tagIds: readonly string[]) {
  for (const id of tagIds) {
    if (!members.find(id) || relations.isBlocked(authorId, id)) throw new Refusal(403, 'cannot_tag')
    if (!relations.canSee(id, members.get(authorId))) throw new Refusal(403, 'tag_cannot_see')
  }
}
