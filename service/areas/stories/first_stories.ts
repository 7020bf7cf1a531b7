import type { Beginning } from '../../area'
import { idEpoch } from '../../kit/first_content'
import { datedId } from '../../kit/random'
import type { Member } from '../people/members'
import type { Story } from './stories'

const hour = 3600 * 1000
const day = 24 * hour

/** They last longer than stories do, so that a service left running for days is not deserted. */
function storiesOf(author: Member, { chance, album, host, friends }: Beginning): Story[] {
  const isSeen = chance.happens(0.3)
  return Array.from({ length: 1 + chance.below(4) }, () => {
    const scene = album.photoOrClip()
    const age = chance.below(20 * hour)
    return {
      id: datedId(idEpoch - age, chance),
      authorId: author.id,
      mediaId: scene?.mediaId ?? '',
      caption: chance.happens(0.4) ? (scene?.caption[chance.happens(0.5) ? 'ru' : 'en'] ?? null) : null,
      tagIds: chance.happens(0.2) ? [chance.pick(friends).id] : [],
      seenBy: new Set(isSeen ? [host.id] : []),
      createdAt: Date.now() - age,
      expiresAt: Date.now() + 7 * day,
    }
  })
}

export function firstStories(beginning: Beginning): Story[] {
  return beginning.friends.slice(0, 42).flatMap(each => storiesOf(each, beginning))
}
