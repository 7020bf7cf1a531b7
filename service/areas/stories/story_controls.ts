/*
 * Offers a control route that fills the service with ready-made stories for one author. It adds
 * them through Stories, then overwrites their end, viewers and comments directly, past the checks
 * that members' requests go through, and answers with the new ids.
 */
import type { FastifyInstance } from 'fastify'
import { expect, integer, list, object, oneOf, optional, text, uuid } from '../../kit/checks'
import { Chance } from '../../kit/random'
import type { World } from '../../world'
import { Album } from '../media/album'
import { Highlights } from './highlights'
import { day, Stories } from './stories'

/**
 * Only the author is required; the handler sets the defaults for the rest.
 */
const checks = object({
  authorId: uuid,
  count: optional(integer(1, 100)),
  kind: optional(oneOf('photo', 'video')),
  caption: optional(text({ min: 1 })),
  tagged: optional(list(uuid)),
  lifetimeMs: optional(integer(1)),
  /** How many members, whoever they are, have seen each story, or written under it. */
  viewers: optional(integer(0, 10_000)),
  comments: optional(integer(0, 10_000)),
  /** The title of a new highlight that keeps the stories. */
  highlight: optional(text({ min: 1 })),
})

export function storyControls(control: FastifyInstance, world: World) {
  const album = new Album(world.storage, new Chance('stories that a control asked for'))
  const stories = world.part(Stories)
  const highlights = world.part(Highlights)

  control.post('/stories', async ({ body }) => {
    const asked = expect(checks, body)
    const { count = 1, kind = 'photo', caption = null, tagged = [], lifetimeMs = day } = asked
    const { viewers = 0, comments = 0, highlight } = asked
    const { id: authorId } = world.members.get(asked.authorId)
    // Everybody but the author, who never counts as a viewer of their own story.
    const others = [...world.members.all].flatMap(({ id }) => (id === authorId ? [] : [id]))
    const made = Array.from({ length: count }, () => {
      const mediaId = (kind === 'photo' ? album.photo() : album.clip())?.mediaId ?? ''
      // Calls add and not publish, so tagged members get no notice.
      const story = stories.add({ authorId, mediaId, caption, tagIds: tagged })
      // Counted from the createdAt that add has just set, so it can only be done afterwards.
      story.expiresAt = story.createdAt + lifetimeMs
      // Views lie a second apart: the first member saw it now, the third two seconds ago. Asking
      // for more viewers than there are members gives as many as there are.
      story.views = new Map(others.slice(0, viewers).map((id, place) => [id, Date.now() - place * 1000]))
      // Goes round the members: with three others, comments 1 to 4 come from places 1, 2, 0 and 1.
      for (let n = 1; n <= comments; n++)
        story.comments.push({
          id: crypto.randomUUID(),
          authorId: others[n % others.length]!,
          text: `Comment ${n}`,
        })
      return story
    })
    // A count of at least 1 guarantees the first story.
    if (highlight !== undefined) highlights.create(highlight, made[0]!, ...made.slice(1))
    return made.map(({ id }) => id)
  })
}
