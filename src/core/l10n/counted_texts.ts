/*
 * Puts counts into sentences and short labels in English and Russian. A caller picks the language
 * first and then calls the entry with its number; plural chooses among the forms, and the
 * templates write numbers plainly, without grouping their digits. The Russian functions take their
 * parameter types from the English ones, so a changed signature starts in the English half.
 */
import { plural, texts } from './texts'

/**
 * Each language holds the function itself rather than an object of functions, so what comes out
 * for a language is called directly with the count.
 */
export const countedSettings = texts({
  en: (n: number) => plural(n, { one: `${n} change to settings`, other: `${n} changes to settings` }),
  ru: n =>
    plural(n, {
      one: `${n} изменение в настройках`,
      few: `${n} изменения в настройках`,
      many: `${n} изменений в настройках`,
    }),
})

/** Counted messages that several screens share. */
export const countedTexts = texts({
  en: {
    typeAtLeast: (letters: number) =>
      plural(letters, {
        one: `Type at least ${letters} letter`,
        other: `Type at least ${letters} letters`,
      }),
    // The fixed word “characters” suits any max but 1. The Russian rule has to choose its noun by
    // max.
    usernameRule: (min: number, max: number) => `${min} to ${max} characters: Latin letters, digits, _ and .`,
    // The one form can leave the number out, since English reaches it for exactly 1.
    usernameChange: (days: number) =>
      plural(days, {
        one: 'You can change it once a day',
        other: `You can change it once every ${days} days`,
      }),
    usernameChangeLater: (days: number) =>
      plural(days, {
        one: 'Later you can change it once a day',
        other: `Later you can change it once every ${days} days`,
      }),
    tagUpTo: (people: number) =>
      plural(people, {
        one: `You can tag up to ${people} person`,
        other: `You can tag up to ${people} people`,
      }),
    photoOrVideoUpTo: (seconds: number) =>
      plural(seconds, {
        one: `A photo or a video up to ${seconds} second`,
        other: `A photo or a video up to ${seconds} seconds`,
      }),
    upToSeconds: (n: number) => plural(n, { one: `Up to ${n} second`, other: `Up to ${n} seconds` }),
    placesLeft: (n: number) =>
      plural(n, {
        one: `${n} more person can join with this QR code`,
        other: `${n} more people can join with this QR code`,
      }),
    hours: (n: number) => plural(n, { one: `${n} hour`, other: `${n} hours` }),
    minutes: (n: number) => plural(n, { one: `${n} minute`, other: `${n} minutes` }),
    months: (n: number) => plural(n, { one: `${n} month`, other: `${n} months` }),
    messages: (n: number) => plural(n, { one: `${n} message`, other: `${n} messages` }),
    comments: (n: number) => plural(n, { one: `${n} comment`, other: `${n} comments` }),
    reactions: (n: number) => plural(n, { one: `${n} reaction`, other: `${n} reactions` }),
    views: (n: number) => plural(n, { one: `${n} view`, other: `${n} views` }),
    posts: (n: number) => plural(n, { one: `${n} post`, other: `${n} posts` }),
    // A literal 1 works here for the same reason. In Russian the one form also serves 21 and 101,
    // so there the number has to stay in the template.
    followRequests: (n: number) => plural(n, { one: '1 follow request', other: `${n} follow requests` }),
  },
  ru: {
    typeAtLeast: n =>
      plural(n, {
        one: `Введите хотя бы ${n} букву`,
        few: `Введите хотя бы ${n} буквы`,
        many: `Введите хотя бы ${n} букв`,
      }),
    // The noun agrees with the number next to it, so max alone picks the form: 3 to 30 gives
    // “символов”, 3 to 21 gives “символа”.
    usernameRule: (min, max) =>
      plural(max, {
        one: `От ${min} до ${max} символа: латиница, цифры, _ и .`,
        few: `От ${min} до ${max} символов: латиница, цифры, _ и .`,
        many: `От ${min} до ${max} символов: латиница, цифры, _ и .`,
      }),
    // Unlike “once a day” in English, the one form keeps its number, because 21 lands there too:
    // “раз в 21 день”.
    usernameChange: n =>
      plural(n, {
        one: `Можно менять раз в ${n} день`,
        few: `Можно менять раз в ${n} дня`,
        many: `Можно менять раз в ${n} дней`,
      }),
    usernameChangeLater: n =>
      plural(n, {
        one: `Потом его можно менять раз в ${n} день`,
        few: `Потом его можно менять раз в ${n} дня`,
        many: `Потом его можно менять раз в ${n} дней`,
      }),
    // “До” takes the genitive, hence the same words for few and many: 2 and 5 both give “человек”,
    // while 1 and 21 give “человека”.
    tagUpTo: n =>
      plural(n, {
        one: `Можно отметить до ${n} человека`,
        few: `Можно отметить до ${n} человек`,
        many: `Можно отметить до ${n} человек`,
      }),
    photoOrVideoUpTo: n =>
      plural(n, {
        one: `Фото или видео до ${n} секунды`,
        few: `Фото или видео до ${n} секунд`,
        many: `Фото или видео до ${n} секунд`,
      }),
    upToSeconds: n => plural(n, { one: `До ${n} секунды`, few: `До ${n} секунд`, many: `До ${n} секунд` }),
    // The verb changes along with the noun: 21 takes “может” and “человек”, 22 takes “могут” and
    // “человека”, 25 takes “могут” and “человек”.
    placesLeft: n =>
      plural(n, {
        one: `По этому QR-коду может присоединиться ещё ${n} человек`,
        few: `По этому QR-коду могут присоединиться ещё ${n} человека`,
        many: `По этому QR-коду могут присоединиться ещё ${n} человек`,
      }),
    // In these plain labels all three forms differ: 21 час, 22 часа, 25 часов. The numbers 11 to
    // 14 go with many, as in 12 часов.
    hours: n => plural(n, { one: `${n} час`, few: `${n} часа`, many: `${n} часов` }),
    minutes: n => plural(n, { one: `${n} минута`, few: `${n} минуты`, many: `${n} минут` }),
    months: n => plural(n, { one: `${n} месяц`, few: `${n} месяца`, many: `${n} месяцев` }),
    messages: n => plural(n, { one: `${n} сообщение`, few: `${n} сообщения`, many: `${n} сообщений` }),
    comments: n => plural(n, { one: `${n} комментарий`, few: `${n} комментария`, many: `${n} комментариев` }),
    reactions: n => plural(n, { one: `${n} реакция`, few: `${n} реакции`, many: `${n} реакций` }),
    views: n => plural(n, { one: `${n} просмотр`, few: `${n} просмотра`, many: `${n} просмотров` }),
    posts: n => plural(n, { one: `${n} публикация`, few: `${n} публикации`, many: `${n} публикаций` }),
    followRequests: n =>
      plural(n, {
        one: `${n} запрос на подписку`,
        few: `${n} запроса на подписку`,
        many: `${n} запросов на подписку`,
      }),
  },
})
