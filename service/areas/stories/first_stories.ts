/*
 * Fills the service with its first stories and highlights. Some friends get recent stories; the
 * host and a few friends get highlights made of stories from past months. The host's very first
 * kept story is then loaded with viewers and comments, as a case of great numbers. Every choice is
 * drawn from the chance of the beginning, so the order of the draws decides what comes out.
 */
import type { Beginning } from '../../area'
import { idEpoch, languageOf } from '../../kit/first_content'
import { datedId } from '../../kit/random'
import type { Member } from '../people/members'
import type { Highlights } from './highlights'
import type { NewStory, Stories, Story } from './stories'

const minute = 60 * 1000
const hour = 60 * minute
const day = 24 * hour

/** These last longer than stories do, so that a service left running for days is not deserted. */
function storiesOf(author: Member, { chance, album, host, friends }: Beginning): NewStory[] {
  // Drawn once for each author, so the host has seen either all of their stories or none.
  const isSeen = chance.happens(0.3)
  return Array.from({ length: 1 + chance.below(4) }, () => {
    const scene = album.photoOrClip()
    // One age serves both the id and createdAt, but the id counts back from idEpoch and createdAt
    // from the clock.
    const age = chance.below(20 * hour)
    return {
      id: datedId(idEpoch - age, chance),
      authorId: author.id,
      mediaId: scene?.mediaId ?? '',
      caption: chance.happens(0.4) ? (scene?.caption[chance.happens(0.5) ? 'ru' : 'en'] ?? null) : null,
      tagIds: chance.happens(0.2) ? [chance.pick(friends).id] : [],
      views: new Map(isSeen ? [[host.id, Date.now()]] : []),
      createdAt: Date.now() - age,
      expiresAt: Date.now() + 7 * day,
    }
  })
}

const titles = {
  en: ['Travel', 'Sunday kitchen', 'Friends', 'Little things'],
  ru: ['Путешествия', 'Кухня', 'Друзья', 'Мелочи'],
}

export function firstStories(stories: Stories, highlights: Highlights, beginning: Beginning) {
  const { host, friends } = beginning
  for (const friend of friends.slice(0, 42))
    for (const each of storiesOf(friend, beginning)) stories.add(each)

  // The host comes first, which the call of fill below relies on. Of the friends, places 0, 4, 8
  // and so on up to 36 are taken: ten at most.
  const keepers = [host, ...friends.slice(0, 40).filter((_, place) => place % 4 === 0)]
  const kept = keepers.map((keeper, place) =>
    keepSome(keeper, 1 + (place % 4), stories, highlights, beginning),
  )
  fill(kept[0]![0]!, beginning)
}

/** Fills highlights with stories whose day was over long ago. */
function keepSome(
  keeper: Member,
  count: number,
  stories: Stories,
  highlights: Highlights,
  { chance, album }: Beginning,
): Story[] {
  const language = languageOf(keeper)
  // A count of 1 gives two highlights. A count of 4 asks for five, but there are only four titles,
  // so it gives four.
  return titles[language].slice(0, count + 1).flatMap((title, place) => {
    const kept = Array.from({ length: 2 + chance.below(4) }, (_, n) => {
      const scene = album.photoOrClip()
      // The first highlight begins 30 days back, the second 60; each further story in one is a day
      // younger.
      const createdAt = Date.now() - (30 * (place + 1) - n) * day
      return stories.add({
        id: datedId(idEpoch - (30 * (place + 1) - n) * day, chance),
        authorId: keeper.id,
        mediaId: scene?.mediaId ?? '',
        caption: chance.happens(0.5) ? (scene?.caption[language] ?? null) : null,
        tagIds: [],
        createdAt,
      })
    })
    highlights.create(title, kept[0]!, ...kept.slice(1))
    return kept
  })
}

const words = [
  'Wow!',
  'Красота 😍',
  'Where is this?',
  'Хочу туда',
  '🔥🔥🔥',
  'Save me a place',
  'Как ты это сняла?',
]

/** Makes this the story that everybody has seen and many have written under. */
function fill(story: Story, { chance, friends, crowd }: Beginning) {
  const viewers = [...friends.map(({ id }) => id), ...crowd.slice(0, 4000)]
  // Views lie 15 seconds apart, counted back from the end of the story's day. A day holds 5,760
  // such steps, so a longer list would put views before the story itself.
  story.views = new Map(viewers.map((id, place) => [id, story.createdAt + day - place * 15_000]))
  story.comments = Array.from({ length: 3000 }, () => ({
    id: chance.uuid(),
    authorId: chance.pick(friends).id,
    text: chance.pick(words),
  }))
}
