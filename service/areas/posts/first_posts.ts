/*
 * Makes the posts that a new world begins with: 22 for each person, with pictures, captions,
 * places, likes, comments and saves drawn from chance. Each post starts from an age, which sets
 * its id and its createdAt and limits how old its comments can be. The language of the author
 * picks the lists of captions, comments and places.
 */
import type { Beginning } from '../../area'
import { idEpoch, languageOf } from '../../kit/first_content'
import { datedId } from '../../kit/random'
import type { Scene } from '../media/album'
import type { Member } from '../people/members'
import type { Post } from './posts'

const day = 24 * 3600 * 1000

const captions = {
  ru: [
    'Утро началось в пять, и оно того стоило. #рассвет #город',
    'Нашли двор, которого нет на картах.',
    'Вот так выглядит «я на минутку».',
    'Три часа дороги ради одного вида. Поеду ещё. #дорога',
    'Дождь обещали к вечеру. Он не стал ждать.',
    'Первый снег всегда застаёт врасплох, даже если ждёшь его с октября. #зима',
    'Бабушкин рецепт, мои ошибки. #кухня',
    null,
    'Тихо. Слышно, как остывает чайник.',
    'Свет лёг сам, оставалось только нажать. #свет #плёнка',
    'Город без людей — другой город.',
    'Обещали показать море. Показали! #море',
    'Никуда не спешим. Это и есть план на выходные.',
    'Вчера казалось, что не получится. Сегодня смеёмся.',
    null,
    'Если долго смотреть на воду, она начинает смотреть в ответ. Говорят, это физика, но мы-то знаем: так река запоминает тех, кто к ней вернётся. Поэтому я каждый раз здороваюсь. #река #вечер #прогулки',
  ],
  en: [
    'Up at five, worth it. #sunrise',
    'Found a courtyard that no map knows.',
    'This is what “just a minute” looks like.',
    'Three hours of road for one view. Would do it again. #roadtrip',
    'Rain was promised for tonight. It could not wait.',
    null,
    'Grandmother’s recipe, my mistakes. #kitchen',
    'Quiet enough to hear the kettle cool.',
    'The light did it. I only pressed the button. #light #film',
    'A city without people is another city.',
    'No plans. That is the plan.',
    'Yesterday this looked impossible. Today we laugh.',
    null,
    'Somebody left a chair on the pier, facing the sea, and for a whole hour nobody sat down on it. Then an old man came with a newspaper, nodded to all of us, and read it to the end. #pier #summer',
  ],
}

const comments = {
  ru: [
    'Как же красиво!',
    'Где это?',
    'Хочу туда',
    '🔥🔥🔥',
    'Свет невероятный',
    'Возьми меня в следующий раз',
    'Знаю это место!',
    'Ничего себе',
  ],
  en: [
    'Beautiful!',
    'Where is this?',
    'Take me there',
    '🔥🔥🔥',
    'That light…',
    'Next time call me',
    'Wow',
    'I know this place!',
  ],
}

/**
 * Two of five entries are null, so about 40 percent of the posts have no location.
 */
const places = {
  ru: ['Набережная', 'Старый город', 'Парк', null, null],
  en: ['Old town', 'The pier', 'Riverside', null, null],
}

/**
 * Can return fewer than count, or nothing at all, because scenes that take could not give are
 * dropped.
 */
function several(count: number, take: () => Scene | undefined) {
  return Array.from({ length: count }, take).filter(each => each !== undefined)
}

function postsOf(author: Member, { chance, album, crowd, friends }: Beginning): Post[] {
  const language = languageOf(author)
  const now = Date.now()
  const others = friends.map(each => each.id)
  return Array.from({ length: 22 }, () => {
    // Squaring pulls the ages towards the present: 0.5 gives 22.5 days, not 45. The ten minutes on
    // top leave even the youngest post some time in which its comments can fall.
    const age = Math.floor(chance.next() ** 2 * 90 * day) + 10 * 60_000
    const scenes = several(chance.happens(0.3) ? 2 + chance.below(4) : 1, () => album.photoOrClip())
    const aside = chance.pick(captions[language])
    // The aside stands in when the first scene is missing or has no caption in this language.
    const caption = chance.happens(0.6) ? (scenes[0]?.caption[language] ?? aside) : aside
    // Likers and savers are slices from this same start, so they come from one stretch of the
    // crowd. The longest slice is 392, within the 400 held back.
    const likers = chance.below(crowd.length - 400)
    // The id and createdAt go back by the same age, so sorting by id gives the order of dates. The
    // hashtag pattern takes letters of any alphabet and drops the sign: '#рассвет #город' gives
    // рассвет and город, and a null caption gives no hashtags. A comment's age is drawn below the
    // post's, so it is never older than its post.
    return {
      id: datedId(idEpoch - age, chance),
      authorId: author.id,
      mediaIds: scenes.map(each => each.mediaId),
      caption,
      hashtags: Array.from(caption?.matchAll(/#([\p{L}\d_]+)/gu) ?? [], each => each[1]!),
      location: chance.pick(places[language]),
      tagIds: chance.happens(0.15) ? chance.sample(others, 1 + chance.below(3)) : [],
      likes: new Set(crowd.slice(likers, likers + 3 + Math.floor(chance.next() ** 3 * 390))),
      comments: Array.from({ length: chance.below(6) }, () => ({
        id: datedId(idEpoch - chance.below(age), chance),
        authorId: chance.pick(others),
        text: chance.pick(comments[language]),
        createdAt: now - chance.below(age),
        likes: new Set(),
      })),
      saves: new Set(crowd.slice(likers, likers + chance.below(20))),
      sharesCount: chance.below(12),
      viewsCount: 400 + chance.below(9000),
      createdAt: now - age,
    }
  })
}

/**
 * The result is grouped by person and not sorted by time; Posts.add does the sorting.
 */
export function firstPosts(beginning: Beginning): Post[] {
  return beginning.people.flatMap(each => postsOf(each, beginning))
}
