/*
 * Makes up the streams that a fresh service shows as already running. `firstStreams` picks the
 * hosts among the friends and decides on guests and on which streams are crowded; `firstStream`
 * fills in the rest. All draws come from the one `chance` of the beginning, so adding or moving a
 * draw changes the ones after it.
 */
import type { Beginning } from '../../area'
import { idEpoch, languageOf } from '../../kit/first_content'
import { datedId } from '../../kit/random'
import type { Member } from '../people/members'
import type { Stream } from './streams'

const hour = 3600 * 1000

/**
 * Indexed by `languageOf`, so each language it can return needs a list here.
 */
const titles = {
  ru: [
    'Поём по заявкам',
    'Кофе и новости двора',
    'Рисуем вместе: вечерний свет',
    'Отвечаю на вопросы',
    'Ночной эфир без темы',
  ],
  en: [
    'Songs you ask for',
    'Cooking what is left',
    'Sketching the harbour',
    'Ask me anything',
    'Late night, no topic',
  ],
}

/** Gift points that suffice for the first levels, one for each. */
const startPoints = [240, 900, 4200, 12_500]

/** The first so many streams have an audience too large for a media room. */
const crowded = 2

/**
 * The peak lies above the present crowd: 100 viewers give 130. For the gift points, draws from 0
 * to 8 all fall on the first entry, and only 9, 10 and 11 reach the higher ones.
 */
function firstStream(
  { chance, album }: Beginning,
  host: Member,
  guestIds: string[],
  isCrowded: boolean,
): Stream {
  // One age, under two hours, dates the id as well as the start, so the two agree on which stream
  // has run longer. The id counts back from `idEpoch`, the start from the present moment.
  const age = chance.below(2 * hour)
  // From 100 to 899 viewers, or from 3 to 42: on either side of the 50 from which `Audience` sends
  // newcomers to a playlist.
  const crowd = isCrowded ? 100 + chance.below(800) : 3 + chance.below(40)
  return {
    id: datedId(idEpoch - age, chance),
    hostId: host.id,
    guestIds,
    title: chance.pick(titles[languageOf(host)]),
    titleRevision: 1,
    previewId: album.photo()?.mediaId ?? null,
    previewRevision: 1,
    visibility: 'PUBLIC',
    invitedIds: new Set(),
    banner: null,
    bannerRevision: 1,
    crowd,
    peakViewers: Math.ceil(crowd * 1.3),
    // Few streams have been given anything.
    giftPoints: startPoints[Math.max(0, chance.below(12) - 8)]!,
    microphoneOn: true,
    createdAt: Date.now() - age,
    startedAt: Date.now() - age,
  }
}

export function firstStreams(beginning: Beginning): Stream[] {
  const { chance, friends } = beginning
  return chance.sample(friends, 11).map((each, i) => {
    // About three streams in ten have a guest, and then just one.
    const guestIds = chance.happens(0.3) ? [chance.pick(friends).id] : []
    return firstStream(beginning, each, guestIds, i < crowded)
  })
}
