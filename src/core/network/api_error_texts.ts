/*
 * Turns a refused or unanswered request into a text for the member, in the language of the given
 * `l10n`. `apiErrorText` first looks up the service's code in `codeTexts`, where an entry is
 * either a ready string or a function that builds the text from the refusal's details. These
 * functions read what they need strictly: a value they can't read throws, and that throw sends the
 * member to the text of the status. `statusText` gives this fallback and also answers for codes
 * the table doesn't hold. Nothing is kept between calls, so a stored error is worded in the
 * language of the moment it is shown.
 */
import { Json, type JsonObject } from '../json'
import { countedRefusals } from '../l10n/counted_refusals'
import type { AppLocalizations } from '../l10n/localizations'
import { texts } from '../l10n/texts'
import { findSanctionReason, sanctionReasonText } from '../moderation/sanction_reason'

/**
 * The part of a refusal that its wording depends on. `ApiException` passes itself here, so
 * `details` is the whole body, `code` included, and a status of undefined means that no answer
 * came.
 */
interface Refusal {
  readonly statusCode: number | undefined
  readonly code: string | undefined
  readonly details: JsonObject
}

/** What a refused member reads. Details that cannot be read leave the plain text of the status. */
export function apiErrorText(l10n: AppLocalizations, { statusCode, code = '', details }: Refusal): string {
  // The wider type lets a code that is unknown at build time index the table, and lets one call
  // signature fit both languages' functions.
  const codes: Readonly<Record<string, string | Told>> = l10n.of(codeTexts)
  // The code comes from outside, so inherited names must not count as entries. A plain
  // `codes['toString']` would find a function of `Object.prototype`, which would then be called as
  // if it worded a refusal. With this check 409 and `toString` give the conflict text.
  const text = Object.hasOwn(codes, code) ? codes[code] : undefined
  try {
    // Wrapping the details happens inside the `try` as well, so trouble with the body as a whole
    // ends the same way as trouble with one field.
    if (typeof text === 'function') return text(Json.of(details), l10n)
  } catch {
    // The whole text is given up, not just the part that failed. A `muted` refusal with `until:
    // 'soon'` and status 403 reads "Access denied", because a mute without its date would tell the
    // member something else.
    return statusText(l10n, statusCode)
  }
  // Functions have returned by now, so `text` is a string, or undefined for a code that has no
  // entry.
  return text ?? statusText(l10n, statusCode)
}

/**
 * Picks by status alone. The order matters: a missing status is ruled out before the comparison,
 * and 500 and above are caught before the table is asked.
 */
function statusText(l10n: AppLocalizations, status: number | undefined): string {
  const t = l10n.of(statusTexts)
  if (status === undefined) return t.unreachable
  // One text covers the whole range, so 503 needs no entry of its own.
  if (status >= 500) return t.failing
  // The cast only quiets the compiler: a status such as 418 has no entry, the lookup gives
  // undefined and `other` steps in.
  return t[status as keyof typeof t] ?? t.other
}

/**
 * An entry that needs facts from the refusal. It may throw on details it can't read, since
 * `apiErrorText` catches that. It gets `l10n` for dates and for reasons, which have texts of their
 * own.
 */
type Told = (details: Json, l10n: AppLocalizations) => string

/**
 * Gives the formatted end of a restriction, or a falsy value when there is none. Callers word a
 * falsy value as "no end date", so an end that is present but unreadable must throw here instead
 * of passing for a missing one.
 */
const until = (details: Json, l10n: AppLocalizations) => {
  const end = details.optional.time('until')
  // Formatting is skipped without an end: `until: null` in the body comes out as "no end date".
  return end && l10n.formatDateTime(end)
}

/**
 * Gives the wording of a sanction's reason, or a falsy value when there is none to tell. Unlike
 * `until`, it is lenient: a reason of an unknown kind is dropped, and the rest of the message
 * stays.
 */
const reason = (details: Json, l10n: AppLocalizations) => {
  // The raw value goes in unchecked because a kind this build doesn't know is expected here and
  // must not throw.
  const why = findSanctionReason(details.raw.reason)
  return why && sanctionReasonText(l10n, why)
}

/**
 * Keys are matched literally against the refusal's code. Renaming or dropping one raises no error
 * at runtime: its refusals just fall back to the text of their status. Functions in the English
 * part declare their parameters, while the Russian ones take the types from context.
 */
const codeTexts = texts({
  en: {
    subscription_checkout_expired: 'This checkout has expired. Create a new order.',
    subscription_checkout_closed: 'The order is closed. You can start a new purchase.',
    subscription_request_changed: 'The order changed. Review the purchase again.',
    subscription_recipient_unavailable: 'This recipient cannot receive a gift.',
    subscription_billing_disabled: 'Tavo+ purchases are currently unavailable.',
    city_not_found: 'Choose a city from the list',
    feed_cursor_expired: 'This feed session expired. Pull down to refresh the feed.',
    live_gift_busy: 'Wait for the current gift to finish',
    stream_not_live: 'You can send a gift while the host is live',
    invalid_email: 'Check the email address',
    wrong_code: 'Wrong code',
    code_expired: 'The code has expired, request a new one',
    too_many_attempts: 'Too many attempts, request a new code',
    resend_cooldown: 'The code has been sent; you can request a new one a bit later',
    registration_expired: 'Time to sign up ran out, confirm your email again',
    // `resetsIn` is a required count of seconds. Without it the member reads the text of the
    // status, which for 429 is "Too often. Please wait a little".
    daily_limit: (details: Json) => {
      // Whole hours, rounded down: 7300 / 3600 is about 2.03 and gives 2, while 3599 gives 0.
      const hours = Math.floor(details.integer('resetsIn') / 3600)
      // Zero hours would read as "in 0 h", so anything under an hour is put in words.
      return `Today's limit is used up, try again ${hours < 1 ? 'a bit later' : `in ${hours} h`}`
    },
    // The entry names its language itself, here and wherever `countedRefusals` is used. An entry
    // copied to the other language needs that part changed too.
    too_young: (details: Json) => countedRefusals.en.minimumAge(details.integer('minAge')),
    invite_invalid: "This invitation doesn't exist or was taken back",
    invite_expired: 'This invitation has expired',
    invite_used_up: 'This invitation has already been used',
    invites_limit: 'Everyone you could invite has already joined',
    // No end is a valid answer with wording of its own. An unreadable end throws inside `until`
    // and doesn't reach the second text.
    muted: (details: Json, l10n: AppLocalizations) => {
      const end = until(details, l10n)
      return end ? `You can't write or post until ${end}` : "You can't write or post, with no end date"
    },
    // Works as `muted` does, with the end read from the same field, but for going live.
    stream_banned: (details: Json, l10n: AppLocalizations) => {
      const end = until(details, l10n)
      return end ? `You can't go live until ${end}` : "You can't go live, with no end date"
    },
    // End and reason are independent, which makes four possible texts. The reason gets its own
    // line, and only when there is one.
    banned: (details: Json, l10n: AppLocalizations) => {
      const end = until(details, l10n)
      const why = reason(details, l10n)
      // With `until: null` and `reason: null` this line alone is the message.
      const blocked = end ? `The account is blocked until ${end}` : 'The account is blocked, with no end date'
      return why ? `${blocked}\nReason: ${why}` : blocked
    },
    username_taken: 'This @username is taken',
    // The number is taken from the refusal, so the text follows the service's limit without a new
    // build. If `limit` is missing, the text of the status is shown instead.
    following_limit: (details: Json) =>
      `You've reached the limit of ${details.integer('limit')} follows. Unfollow someone first`,
    private_account: 'This account is private',
    cannot_message: "You can't message this person",
    cannot_tag: "You can't tag this person",
    tag_cannot_see: 'You can only tag people who can see your profile',
    // The window is given in hours and goes to the counted text as it is.
    edit_window_over: (details: Json) => countedRefusals.en.messageEditableFor(details.integer('hours')),
    not_editable: "This message can't be edited",
    // From here on `limit` is the number of stories, highlights or gifts allowed, not how many the
    // member has.
    stories_daily_limit: (details: Json) => `You can post at most ${details.integer('limit')} stories a day`,
    highlights_limit: (details: Json) => `You can have at most ${details.integer('limit')} highlights`,
    highlight_full: (details: Json) => `A highlight holds at most ${details.integer('limit')} stories`,
    profile_gifts_limit: (details: Json) =>
      `You can show up to ${details.integer('limit')} gifts. Remove one from your profile to add another.`,
    // `maxSeconds` is the longest length allowed, passed on in seconds. Any other unit is up to
    // the counted text.
    video_too_long: (details: Json) => countedRefusals.en.videoLongerThan(details.integer('maxSeconds')),
    // `problem` must be one of these keys. `unknown` is a key like the others, not a default:
    // `problem: 'smell'` throws, and a 400 then asks to check that everything is filled in.
    media_rejected: (details: Json): string =>
      details.enum('problem', {
        size: 'The file upload was incomplete or its size changed. Select it again.',
        format: 'The processed file could not be read. Select another file.',
        dimensions: 'The image or video dimensions changed during processing. Select the file again.',
        duration: 'The video or audio timeline could not be verified. Try another file.',
        unknown: 'The file did not pass verification. Select it again or try another file.',
      }),
    media_failed: 'The file did not pass verification. Select it again or try another file.',
    /** Found by the app itself. */
    media_lost: 'The app was closed before everything was saved. Choose the photos or videos again.',
    media_processing: 'The file is still being verified. Wait and try publishing again.',
    chat_photo_unavailable: 'This photo is no longer available. Select it again.',
    stream_not_started: "The stream hasn't started yet",
    stream_ended: 'The stream has ended',
    update_required: 'Update the app to go on',
    too_many_moderators: 'No more moderators can be added',
    live_canvas_capacity: 'This stream has reached its layer creation limit',
    live_canvas_limit: 'Remove a layer before adding another',
    live_canvas_changed: 'This layer changed on another device. Review the updated layer.',
    live_muted: "You can't write in this chat now",
    live_banned: "You can't watch this stream",
    tavo_plus_required: 'This action requires an active Tavo+ subscription',
    insufficient_tavo_coins: "You don't have enough Tavo Coins",
    gift_price_changed: 'The gift price changed. Reopen the gift shop.',
    live_background_not_owned: 'Buy this background before applying it',
    post_pin_limit: 'You can pin up to three posts. Unpin one first.',
    live_elsewhere: 'The stream is open on another device of yours',
    live_media_not_ready: "Couldn't connect to the stream",
    live_preparation_expired: "Couldn't connect to the stream",
    live_hosting: 'This is your stream: go on with it from the host screen',
    guest_banned: 'This person was removed from the stream',
    invite_not_mutual: 'You can invite viewers of the stream or people you follow each other with',
    invite_paused: 'You can invite them again in a minute',
    guests_full: 'Both seats beside the host are taken',
    // The limit is required here too, although the text around it is fixed.
    voiced_full: (details: Json) => `Up to ${details.integer('limit')} people can be read aloud`,
    live_moderates: "The host and the moderators can't be restricted",
    chat_too_fast: 'Not so fast: one message a second',
    chat_repeat: 'You already sent this message',
    user_busy: 'Busy',
    already_in_call: "You're already in a call",
    call_not_ringing: 'The call has already ended',
    call_not_active: 'Call ended',
    call_elsewhere: 'Call continued on another device',
    calls_not_allowed: 'This person does not take calls from you',
    case_resolved: 'This report has already been decided',
    staff_sanction_admin_only: 'Only an admin decides about staff',
    own_record: 'Another moderator decides about you',
    role_fixed: "This role can't be changed here",
  },
  ru: {
    subscription_checkout_expired: 'Срок заказа истёк. Создайте новый заказ.',
    subscription_checkout_closed: 'Заказ закрыт. Можно начать новую покупку.',
    subscription_request_changed: 'Заказ изменился. Откройте подтверждение покупки заново.',
    subscription_recipient_unavailable: 'Получатель недоступен для подарка.',
    subscription_billing_disabled: 'Покупки Tavo+ сейчас недоступны.',
    city_not_found: 'Выберите город из списка',
    feed_cursor_expired: 'Лента устарела. Потяните её вниз, чтобы обновить.',
    live_gift_busy: 'Дождитесь окончания текущего подарка',
    stream_not_live: 'Подарить можно, когда ведущий в эфире',
    invalid_email: 'Проверьте адрес почты',
    wrong_code: 'Неверный код',
    code_expired: 'Код устарел, запросите новый',
    too_many_attempts: 'Слишком много попыток, запросите новый код',
    resend_cooldown: 'Код уже отправлен, новый можно запросить чуть позже',
    registration_expired: 'Время на регистрацию вышло, подтвердите почту ещё раз',
    // Same arithmetic as in English: 7300 seconds give "через 2 ч". The short "ч" stays the same
    // after any number.
    daily_limit: details => {
      const hours = Math.floor(details.integer('resetsIn') / 3600)
      return `Лимит на сегодня исчерпан, попробуйте ${hours < 1 ? 'чуть позже' : `через ${hours} ч`}`
    },
    // Russian nouns change with the number before them, which is why the counted text takes the
    // number instead of having it pasted in: 21 gives "с 21 года".
    too_young: details => countedRefusals.ru.minimumAge(details.integer('minAge')),
    invite_invalid: 'Такого приглашения нет, или его отозвали',
    invite_expired: 'Срок этого приглашения истёк',
    invite_used_up: 'Это приглашение уже использовано',
    invites_limit: 'Все, кого вы могли пригласить, уже присоединились',
    // The two cases differ in more than the date: "временно" belongs to the one with an end,
    // "бессрочно" to the other.
    muted: (details, l10n) => {
      const end = until(details, l10n)
      return end
        ? `Вам временно запрещено писать и публиковать до ${end}`
        : 'Вам запрещено писать и публиковать бессрочно'
    },
    stream_banned: (details, l10n) => {
      const end = until(details, l10n)
      return end ? `Вам запрещено проводить эфиры до ${end}` : 'Вам запрещено проводить эфиры бессрочно'
    },
    // With an end of 5 January 2026, 14:07 and a staff reason "Спам" this gives "Аккаунт
    // заблокирован до 05.01.2026, 14:07", then "Причина: Спам" on a second line.
    banned: (details, l10n) => {
      const end = until(details, l10n)
      const why = reason(details, l10n)
      const blocked = end ? `Аккаунт заблокирован до ${end}` : 'Аккаунт заблокирован бессрочно'
      return why ? `${blocked}\nПричина: ${why}` : blocked
    },
    username_taken: 'Этот @username уже занят',
    // The number stands after a colon, so no noun has to agree with it.
    following_limit: details =>
      `Достигнут предел подписок: ${details.integer('limit')}. Отпишитесь от кого-то`,
    private_account: 'Это закрытый аккаунт',
    cannot_message: 'Этому человеку нельзя написать',
    cannot_tag: 'Этого человека нельзя отметить',
    tag_cannot_see: 'Отметить можно только тех, кто видит ваш профиль',
    edit_window_over: details => countedRefusals.ru.messageEditableFor(details.integer('hours')),
    not_editable: 'Это сообщение нельзя изменить',
    stories_daily_limit: details => `За сутки можно выложить не больше ${details.integer('limit')} историй`,
    // Ending on the number avoids a noun that would change with it.
    highlights_limit: details => `Подборок может быть не больше ${details.integer('limit')}`,
    highlight_full: details => `В подборке не больше ${details.integer('limit')} историй`,
    profile_gifts_limit: details =>
      `В профиле может быть не больше ${details.integer('limit')} подарков. Уберите один, чтобы добавить другой.`,
    video_too_long: details => countedRefusals.ru.videoLongerThan(details.integer('maxSeconds')),
    // The keys are the service's values and must match the English ones. A key present in one
    // language alone would leave members of the other with the text of the status.
    media_rejected: details =>
      details.enum('problem', {
        size: 'Файл загрузился не полностью или его размер изменился. Выберите его заново.',
        format: 'Не удалось прочитать файл после обработки. Выберите другой файл.',
        dimensions: 'Размеры изображения или видео не совпали после обработки. Выберите файл заново.',
        duration: 'Не удалось проверить временную шкалу видео или аудио. Попробуйте другой файл.',
        unknown: 'Файл не прошёл проверку. Выберите его заново или попробуйте другой.',
      }),
    media_failed: 'Файл не прошёл проверку. Выберите его заново или попробуйте другой.',
    media_lost: 'Приложение закрылось раньше, чем всё сохранилось. Выберите фото или видео ещё раз.',
    media_processing: 'Файл ещё проверяется. Подождите и попробуйте опубликовать снова.',
    chat_photo_unavailable: 'Это фото больше недоступно. Выберите его заново.',
    stream_not_started: 'Эфир ещё не начался',
    stream_ended: 'Эфир завершён',
    update_required: 'Обновите приложение, чтобы продолжить',
    too_many_moderators: 'Больше модераторов добавить нельзя',
    live_canvas_capacity: 'В этом эфире больше нельзя создавать наложения',
    live_canvas_limit: 'Сначала удалите одно из наложений',
    live_canvas_changed: 'Наложение изменили на другом устройстве. Посмотрите, каким оно стало.',
    live_muted: 'Сейчас вы не можете писать в этот чат',
    live_banned: 'Вы не можете смотреть этот эфир',
    tavo_plus_required: 'Для этого действия нужна действующая подписка Tavo+',
    insufficient_tavo_coins: 'Недостаточно Tavo Coins',
    gift_price_changed: 'Цена подарка изменилась. Откройте витрину заново.',
    live_background_not_owned: 'Купите этот фон, чтобы применить его',
    post_pin_limit: 'Закрепить можно не больше трёх публикаций. Сначала открепите одну.',
    live_elsewhere: 'Эфир открыт на другом вашем устройстве',
    live_media_not_ready: 'Не удалось подключиться к эфиру',
    live_preparation_expired: 'Не удалось подключиться к эфиру',
    live_hosting: 'Это ваш эфир: продолжить его можно с экрана ведущего',
    guest_banned: 'Этого человека удалили из эфира',
    invite_not_mutual: 'Пригласить можно зрителей эфира и тех, с кем вы подписаны друг на друга',
    invite_paused: 'Пригласить снова можно через минуту',
    guests_full: 'Оба места рядом с ведущим заняты',
    voiced_full: details => `Озвучивать можно не больше ${details.integer('limit')} человек`,
    live_moderates: 'Ведущего и модераторов нельзя ограничить',
    chat_too_fast: 'Не так быстро: одно сообщение в секунду',
    chat_repeat: 'Вы уже отправили это сообщение',
    user_busy: 'Занято',
    already_in_call: 'У вас уже идёт звонок',
    call_not_ringing: 'Звонок уже закончился',
    call_not_active: 'Звонок завершён',
    call_elsewhere: 'Звонок продолжен на другом устройстве',
    calls_not_allowed: 'Этот человек не принимает ваши звонки',
    case_resolved: 'По этой жалобе уже принято решение',
    staff_sanction_admin_only: 'Решения о сотрудниках принимает только админ',
    own_record: 'Решение о вас принимает другой модератор',
    role_fixed: 'Эту роль нельзя изменить здесь',
  },
})

/**
 * Numeric keys are statuses; `unreachable`, `failing` and `other` are the cases that `statusText`
 * picks by name. A new status below 500 needs just an entry in both languages, but one for 500 or
 * above would not be read, since `failing` is returned before the lookup.
 */
const statusTexts = texts({
  en: {
    unreachable: "Can't reach the server",
    400: "That didn't work: check that everything is filled in correctly",
    401: 'Please sign in again',
    403: 'Access denied',
    404: 'This is no longer here',
    409: 'Something changed — refresh the screen',
    413: 'The file is too large',
    422: "That didn't work: check that everything is filled in correctly",
    429: 'Too often. Please wait a little',
    other: 'Something went wrong. Please try again',
    failing: "The server isn't responding, try again a bit later",
  },
  ru: {
    unreachable: 'Нет связи с сервером',
    400: 'Не получилось: проверьте, что всё заполнено правильно',
    401: 'Нужно войти заново',
    403: 'Нет доступа',
    404: 'Этого больше нет',
    409: 'Уже изменилось\u00a0— обновите экран',
    413: 'Слишком большой файл',
    422: 'Не получилось: проверьте, что всё заполнено правильно',
    429: 'Слишком часто. Подождите немного',
    other: 'Что-то пошло не так. Попробуйте ещё раз',
    failing: 'Сервер не отвечает, попробуйте чуть позже',
  },
})
