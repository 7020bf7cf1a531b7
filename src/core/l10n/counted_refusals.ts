/*
 * Builds refusal sentences around a number, such as an age or a time limit. Each entry hands its
 * number to plural, which picks the grammatical form, except where the English wording suits any
 * number. The English half sets the parameter types that the Russian half must match.
 */
import { plural, texts } from './texts'

/** Counted messages of the service's refusals. They come with the first visit, and so apart from all others. */
export const countedRefusals = texts({
  en: {
    minimumAge: (years: number) => `You need to be ${years} or older to join`,
    messageEditableFor: (hours: number) =>
      plural(hours, {
        one: `A message can be edited within ${hours} hour`,
        other: `A message can be edited within ${hours} hours`,
      }),
    videoLongerThan: (seconds: number) =>
      plural(seconds, {
        one: `The video is longer than ${seconds} second`,
        other: `The video is longer than ${seconds} seconds`,
      }),
    withinDays: (n: number) => plural(n, { one: `in ${n} day`, other: `in ${n} days` }),
  },
  ru: {
    // After “с” Russian wants the genitive, so few and many read alike: 18 gives “с 18 лет”, 21
    // gives “с 21 года”. Both are still written out, since the Russian set of forms requires them.
    minimumAge: n =>
      plural(n, {
        one: `Аккаунт можно создать с ${n} года`,
        few: `Аккаунт можно создать с ${n} лет`,
        many: `Аккаунт можно создать с ${n} лет`,
      }),
    messageEditableFor: n =>
      plural(n, {
        one: `Изменить сообщение можно в течение ${n} часа`,
        few: `Изменить сообщение можно в течение ${n} часов`,
        many: `Изменить сообщение можно в течение ${n} часов`,
      }),
    videoLongerThan: n =>
      plural(n, {
        one: `Видео длиннее ${n} секунды`,
        few: `Видео длиннее ${n} секунд`,
        many: `Видео длиннее ${n} секунд`,
      }),
    withinDays: n => plural(n, { one: `за ${n} день`, few: `за ${n} дня`, many: `за ${n} дней` }),
  },
})
