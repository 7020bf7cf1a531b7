/*
 * Checks what a member reads for a refusal, in both languages, from the `ApiException` down to the
 * tables of texts. Each row is told twice: by the fresh error, and by one that went through JSON
 * and back, as a stored error does. The rows cover known and unknown codes, bare statuses, and
 * details that are missing or can't be read.
 */
import { expect, test } from 'vitest'
import { Json } from '../json'
import { AppLocalizations } from '../l10n/localizations'
import { ApiException } from './api_exception'

/**
 * Built from local time, where month 0 is January. Written in UTC and shown in local time again,
 * it reads 14:07 in whatever time zone the test runs.
 */
const until = new Date(2026, 0, 5, 14, 7).toISOString()

// Columns are the status, the body of the refusal, the English text and the Russian one. The code
// sits inside the body, as in an answer of the service.
test.each<[number | undefined, object, string, string]>([
  [409, { code: 'stream_ended' }, 'The stream has ended', 'Эфир завершён'],
  [409, { code: 'news' }, 'Something changed — refresh the screen', 'Уже изменилось\u00a0— обновите экран'],
  [
    409,
    { code: 'toString' },
    'Something changed — refresh the screen',
    'Уже изменилось\u00a0— обновите экран',
  ],
  [undefined, {}, "Can't reach the server", 'Нет связи с сервером'],
  [418, {}, 'Something went wrong. Please try again', 'Что-то пошло не так. Попробуйте ещё раз'],
  [
    503,
    {},
    "The server isn't responding, try again a bit later",
    'Сервер не отвечает, попробуйте чуть позже',
  ],
  [
    429,
    { code: 'daily_limit', resetsIn: 3599 },
    "Today's limit is used up, try again a bit later",
    'Лимит на сегодня исчерпан, попробуйте чуть позже',
  ],
  [
    429,
    { code: 'daily_limit', resetsIn: 7300 },
    "Today's limit is used up, try again in 2 h",
    'Лимит на сегодня исчерпан, попробуйте через 2 ч',
  ],
  [
    400,
    { code: 'too_young', minAge: 21 },
    'You need to be 21 or older to join',
    'Аккаунт можно создать с 21 года',
  ],
  [
    400,
    { code: 'media_rejected', problem: 'format' },
    'The processed file could not be read. Select another file.',
    'Не удалось прочитать файл после обработки. Выберите другой файл.',
  ],
  [
    403,
    { code: 'banned', until: null, reason: null },
    'The account is blocked, with no end date',
    'Аккаунт заблокирован бессрочно',
  ],
  [
    403,
    { code: 'banned', until, reason: { kind: 'staff', text: 'Спам' } },
    'The account is blocked until 1/5/2026, 14:07\nReason: Спам',
    'Аккаунт заблокирован до 05.01.2026, 14:07\nПричина: Спам',
  ],
  // What cannot be read is left out, and never keeps a member from reading the rest.
  [
    403,
    { code: 'banned', until, reason: { kind: 'new' } },
    'The account is blocked until 1/5/2026, 14:07',
    'Аккаунт заблокирован до 05.01.2026, 14:07',
  ],
  [403, { code: 'muted', until: 'soon' }, 'Access denied', 'Нет доступа'],
  [400, { code: 'too_young' }, ...incomplete()],
  [400, { code: 'media_rejected', problem: 'smell' }, ...incomplete()],
])('%s %j', (statusCode, details, en, ru) => {
  const { code } = details as { code?: string }
  // Status and code are left out when absent, so the row without a status stands for a request
  // that got no answer.
  const error = new ApiException({
    ...(statusCode && { statusCode }),
    ...(code && { code }),
    details: { ...details },
  })
  // As the outbox keeps it.
  const kept = ApiException.fromJson(Json.of(JSON.parse(JSON.stringify(error))))
  // `toJSON` keeps status, code and details, which must be enough for the same text. Both
  // languages are asked of one error, so the wording can't have been fixed when it was made.
  for (const told of [error, kept])
    expect([told.text(new AppLocalizations('en')), told.text(new AppLocalizations('ru'))]).toEqual([en, ru])
})

/**
 * A function declaration, because the table above calls it while the module is still loading; a
 * `const` would not be set yet.
 */
function incomplete(): [string, string] {
  return [
    "That didn't work: check that everything is filled in correctly",
    'Не получилось: проверьте, что всё заполнено правильно',
  ]
}
