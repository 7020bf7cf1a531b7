/*
 * Makes up the posts, stories and stream that members have from the start. Pictures come from the
 * album, and choices and amounts come from the chance that is passed in. Ids are dated back from a
 * fixed day while visible times count back from now, so ids can repeat from run to run and the
 * content still looks recent. Drawing from chance in another order, or once more, changes what
 * comes after it, ids included.
 */
import type { Album, Scene } from './album'
import type { Member } from './members'
import type { Post } from './posts'
import { type Chance, datedId } from './random'
import type { Story } from './stories'
import type { Stream } from './streams'

const hour = 3600 * 1000
const day = 24 * hour

/** The ids of what was there from the start are the same in every run, and older than all that comes. */
const idEpoch = Date.parse('2025-01-01')

/**
 * A null stands for a post without a caption. Hashtags are written in the text, and firstPosts
 * reads them from there.
 */
const captions = {
  ru: [
    'Утро началось в пять и того стоило. #рассвет #город',
    'Нашли двор, которого нет на картах.',
    'Вот так выглядит «я на минутку».',
    'Три часа дороги ради одного вида. Повторил бы. #дорога',
    'Дождь обещали к вечеру. Он не стал ждать.',
    'Первый снег всегда застаёт врасплох, даже если ждёшь его с октября. #зима',
    'Бабушкин рецепт, мои ошибки. #кухня',
    null,
    'Тихо. Слышно, как остывает чайник.',
    'Свет лёг сам, я только успел(а) нажать. #свет #плёнка',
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
    'Узнала место сразу',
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
 * Two of the five entries are null, so that many posts name no place.
 */
const places = {
  ru: ['Набережная', 'Старый город', 'Парк', null, null],
  en: ['Old town', 'The pier', 'Riverside', null, null],
}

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

/**
 * One Cyrillic letter in the displayed name is enough for Russian. The letter ё is listed apart
 * because it lies outside the range а-я.
 */
function languageOf(member: Member) {
  return /[а-яё]/i.test(member.displayName) ? 'ru' : 'en'
}

/**
 * Calls take exactly count times and drops what came back undefined, so the result may be shorter
 * than asked for, or empty.
 */
function several(count: number, take: () => Scene | undefined) {
  return Array.from({ length: count }, take).filter(each => each !== undefined)
}

/**
 * Needs a crowd of more than 400 ids, since the place where the likers start is drawn from its
 * length less 400.
 */
export function firstPosts(
  chance: Chance,
  album: Album,
  author: Member,
  others: string[],
  crowd: string[],
): Post[] {
  const language = languageOf(author)
  // Taken once, so that all posts and comments of this author count back from the same moment.
  const now = Date.now()
  return Array.from({ length: 22 }, () => {
    // Squaring the draw favours recent posts: 0.5 gives 0.25 of 90 days, about 22 days, instead of
    // 45. The ten minutes added keep every post at least that old.
    const age = Math.floor(chance.next() ** 2 * 90 * day) + 10 * 60_000
    // Three posts in ten get several scenes, from two to five; the others get one.
    const scenes = several(chance.happens(0.3) ? 2 + chance.below(4) : 1, () => album.photoOrClip())
    const aside = chance.pick(captions[language])
    // Six times in ten the first scene's own caption is used, so that words and picture match. The
    // general one steps in when there is no scene or it has no caption.
    const caption = chance.happens(0.6) ? (scenes[0]?.caption[language] ?? aside) : aside
    // Where the run of likers starts in the crowd. At most 3 + 389 = 392 ids follow, so the slice
    // never reaches past the end. Those who saved the post are cut from the same place.
    const likers = chance.below(crowd.length - 400)
    // The same age goes into the id and into createdAt, which keeps both in the same order.
    // Comments draw an age below the post's, so none is older than the post. Cubing the draw for
    // likes makes large numbers rare: 0.5 gives 3 + 48 = 51.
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
      })),
      saves: new Set(crowd.slice(likers, likers + chance.below(20))),
      sharesCount: chance.below(12),
      viewsCount: 400 + chance.below(9000),
      createdAt: now - age,
    }
  })
}

/** They last longer than stories do, so that a service left running for days is not deserted. */
export function firstStories(chance: Chance, album: Album, author: Member, viewerId: string): Story[] {
  // Drawn once for the author, so the viewer has seen either all of these stories or none.
  const isSeen = chance.happens(0.3)
  return Array.from({ length: 1 + chance.below(4) }, () => {
    // Under 20 hours, so each looks like a story of the past day.
    const age = chance.below(20 * hour)
    return {
      id: datedId(idEpoch - age, chance),
      authorId: author.id,
      mediaId: album.photoOrClip()?.mediaId ?? '',
      caption: null,
      tagIds: [],
      seenBy: new Set(isSeen ? [viewerId] : []),
      createdAt: Date.now() - age,
      expiresAt: Date.now() + 7 * day,
    }
  })
}

/**
 * The guests are taken as given. The title follows the language of the host's name, the stream
 * began less than two hours ago, and without a photo in the album it has no preview.
 */
export function firstStream(chance: Chance, album: Album, host: Member, guests: string[]): Stream {
  const age = chance.below(2 * hour)
  return {
    id: datedId(idEpoch - age, chance),
    hostId: host.id,
    guestIds: guests,
    title: chance.pick(titles[languageOf(host)]),
    previewId: album.photo()?.mediaId ?? null,
    visibility: 'PUBLIC',
    banner: null,
    viewers: 3 + chance.below(900),
    giftLevel: chance.below(4),
    createdAt: Date.now() - age,
  }
}
