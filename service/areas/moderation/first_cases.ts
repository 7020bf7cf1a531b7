/*
 * Fills the moderators' queue by having friends of the host report things found from the host's
 * point of view. Each round asks next for a thing and passes it to report before the following
 * round begins. That order matters, because a thing is skipped once it has a case. Past decisions
 * are added last.
 */
import type { Beginning } from '../../area'
import type { World } from '../../world'
import { Posts } from '../posts/posts'
import { Cases } from './cases'
import { type Example, examplesFor } from './examples'
import { pastDecisions } from './past_decisions'
import type { Reason } from './reports'
import type { Thing } from './things'

const hour = 3600 * 1000

/** What waits for the moderators from the start: something of each kind, photos, a video and a voice note. */
export function firstCases(beginning: Beginning, world: World) {
  const { host, friends, chance, album } = beginning
  const [cases, posts] = [world.part(Cases), world.part(Posts)]
  const next = examplesFor(host.id, world)

  function report({ targetType, targetId, thing }: Example, hoursAgo: number, ...whys: [Reason, string?][]) {
    const others = friends.filter(({ id }) => id !== thing.authorId)
    // The author is left out, so nobody reports their own thing. At least as many friends as
    // reasons must remain, or a place has no reporter.
    const reporters = chance.sample(others, whys.length)
    const made = whys.map(([reason, details = null], place) => {
      // Later reports are newer: with hoursAgo 3 and four reasons they lie 3, 1.5, 1 and 0.75
      // hours back.
      const createdAt = Date.now() - (hoursAgo * hour) / (place + 1)
      const given = { reporterId: reporters[place]!.id, reason, details, createdAt }
      return cases.report(targetType, targetId, thing, given)
    })
    return made[0]!
  }

  const hasVideo = ({ mediaIds }: Thing) => mediaIds.some(posts.isVideo)
  // One video among photos rules out both photo tests.
  const hasPhoto = (thing: Thing) => thing.mediaIds.length > 0 && !hasVideo(thing)
  const hasPhotos = (thing: Thing) => thing.mediaIds.length > 1 && !hasVideo(thing)
  const card = 'The link asks for a card number'
  report(next('POST', hasPhotos), 3, ['SPAM'], ['SCAM', card], ['SPAM'], ['SPAM'])
  report(next('POST', hasVideo), 9, ['VIOLENCE', 'Там в конце драка'])
  report(next('USER'), 5, ['IMPERSONATION', 'Это не она: я знаю её лично, и её аккаунт другой'])
  report(next('STORY'), 7, ['SELF_HARM', 'I am worried about them'])
  report(next('STORY_HIGHLIGHT'), 30, ['ILLEGAL', 'Продаёт то, что продавать нельзя'])
  report(next('LIVE_STREAM'), 31, ['NUDITY'])
  report(next('LIVE_CHAT_MESSAGE'), 2, ['HARASSMENT'], ['HATE', 'И так весь эфир'])
  report(next('COMMENT'), 20, ['HARASSMENT'])
  report(next('MESSAGE'), 1, ['HARASSMENT', 'Пишет так каждый вечер, хотя я не отвечаю'])
  report(next('MESSAGE', hasPhoto), 26, ['OTHER', 'Not my photo, and not theirs'])

  const spoken = next('MESSAGE')
  const { authorId: senderId, snapshot } = spoken.thing
  // The found message becomes a voice note on copies: its id and sender stay real, while its text
  // and media are replaced.
  const words = { ...snapshot, message: { senderId, kind: 'MEDIA', text: null } }
  const note = { ...spoken.thing, snapshot: words, mediaIds: album.notes().slice(0, 1) }
  report({ ...spoken, thing: note }, 4, ['VIOLENCE', 'Послушайте до конца'])

  pastDecisions(beginning, world)
}
