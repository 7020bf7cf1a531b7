/*
 * Holds the counted phrases of the staff log in both languages, each with the number already
 * inside. A caller passes the count, and plural picks the form that agrees with it. English needs
 * two forms and Russian three, so the sets of keys differ between the languages.
 */
import { plural, texts } from '@/core/l10n/texts'

/** What the log counts. */
export const auditCounts = texts({
  en: {
    // The first three phrases carry their preposition, as in "for 3 days", and follow on from what
    // was done. The others are bare amounts, such as "3 posts".
    days: (n: number) => plural(n, { one: `for ${n} day`, other: `for ${n} days` }),
    minutes: (n: number) => plural(n, { one: `for ${n} minute`, other: `for ${n} minutes` }),
    uses: (n: number) => plural(n, { one: `for ${n} person`, other: `for ${n} people` }),
    posts: (n: number) => plural(n, { one: `${n} post`, other: `${n} posts` }),
    follows: (n: number) => plural(n, { one: `${n} follow`, other: `${n} follows` }),
    comments: (n: number) => plural(n, { one: `${n} comment`, other: `${n} comments` }),
    invites: (n: number) => plural(n, { one: `${n} invitation`, other: `${n} invitations` }),
    postTags: (n: number) => plural(n, { one: `${n} post tag`, other: `${n} post tags` }),
    postLikes: (n: number) => plural(n, { one: `${n} post like`, other: `${n} post likes` }),
    commentLikes: (n: number) => plural(n, { one: `${n} comment like`, other: `${n} comment likes` }),
  },
  ru: {
    // Russian takes the first form for 1 and 21, the second for 2 to 4 and 22, and the third for 5
    // to 20, so 11 goes with 5 and not with 1.
    days: n => plural(n, { one: `на ${n} день`, few: `на ${n} дня`, many: `на ${n} дней` }),
    minutes: n => plural(n, { one: `на ${n} минуту`, few: `на ${n} минуты`, many: `на ${n} минут` }),
    // The first two forms are the same word here on purpose of grammar: 21 and 22 both take
    // "человека", and 5 takes "человек".
    uses: n => plural(n, { one: `на ${n} человека`, few: `на ${n} человека`, many: `на ${n} человек` }),
    posts: n => plural(n, { one: `${n} публикация`, few: `${n} публикации`, many: `${n} публикаций` }),
    follows: n => plural(n, { one: `${n} подписка`, few: `${n} подписки`, many: `${n} подписок` }),
    comments: n => plural(n, { one: `${n} комментарий`, few: `${n} комментария`, many: `${n} комментариев` }),
    invites: n => plural(n, { one: `${n} приглашение`, few: `${n} приглашения`, many: `${n} приглашений` }),
    // Only the counted noun changes with the number; the words after it stay the same in all three
    // forms.
    postTags: n =>
      plural(n, {
        one: `${n} отметка в публикациях`,
        few: `${n} отметки в публикациях`,
        many: `${n} отметок в публикациях`,
      }),
    postLikes: n =>
      plural(n, {
        one: `${n} лайк к публикациям`,
        few: `${n} лайка к публикациям`,
        many: `${n} лайков к публикациям`,
      }),
    commentLikes: n =>
      plural(n, {
        one: `${n} лайк к комментариям`,
        few: `${n} лайка к комментариям`,
        many: `${n} лайков к комментариям`,
      }),
  },
})
