/*
 * Pins down the words that audit log entries get in English and in Russian. Each case goes through
 * `told`, which runs `auditDetails` once per language and joins the parts, so an expected result
 * is a pair of lines in the order of `languages`. The tables cover chosen details and the plural
 * forms of counts. The last test feeds made-up actions and details and asks only that no text
 * comes out blank or as something other than a string.
 */
import fc from 'fast-check'
import { expect, test } from 'vitest'
import { AppLocalizations } from '@/core/l10n/localizations'
import { auditActionLabel, auditDetails, auditTargetLabel } from './audit_texts'

/**
 * The order matters: expected pairs list English first and Russian second, and `told` answers in
 * this order.
 */
const languages = [new AppLocalizations('en'), new AppLocalizations('ru')]
/**
 * An action with nothing to tell gives an empty list, which joins into an empty string; that is
 * what the `case.assign` and `strike.revoke` rows expect.
 */
const told = (action: string, meta: unknown) =>
  languages.map(l10n => auditDetails(l10n, action, meta).join(' · '))

/**
 * Indexed like `languages`: 0 is the English sentence, 1 the Russian one.
 */
const unknown = [
  'This version of the app cannot describe these details.',
  'Описание этих сведений не поддерживается в этой версии приложения.',
]

// The parts follow the order that the action lists, not that of the object: `strikes` is given
// first in the top row and told last. The top row also shows that a blank note and `restored:
// false` leave no trace. "SPAM" becomes a label as a plain reason, but stays quoted as the free
// text of a `staff` reason.
test.each<[action: string, meta: unknown, en: string, ru: string]>([
  [
    'case.resolve',
    { strikes: 2, decision: 'VIOLATION', reason: 'SPAM', note: '  ', removed: true, restored: false },
    'violation · Spam · content removed · strikes: 2',
    'нарушение · Спам · контент снят · страйков: 2',
  ],
  [
    'case.resolve',
    { decision: 'DISMISS', reason: 'MADE_LATER', ladder: 'MUTE', escalated: true },
    'no violation · "MADE_LATER" · by the ladder: No writing or posting · escalated to an admin',
    'нарушения нет · «MADE_LATER» · по лестнице: Запрет писать и публиковать · эскалация админу',
  ],
  [
    'sanction.create',
    { type: 'WARNING', days: 7, reason: { kind: 'staff', text: 'SPAM' } },
    'Warning · "SPAM"',
    'Предупреждение · «SPAM»',
  ],
  [
    'sanction.create',
    { type: 'BAN', days: null, reason: { kind: 'childSafety' } },
    'Account blocked · with no end date · Child sexual abuse material',
    'Блокировка · бессрочно · Материалы сексуального характера с участием детей',
  ],
  [
    'invite.policy.set',
    { previous: null, limit: 5 },
    'Previous limit: inherited · New limit: 5',
    'Прежний лимит: общий · Новый лимит: 5',
  ],
  [
    'account.restore',
    { posts: 0, follows: 3, avatar: false },
    '3 follows · Profile photo was not restored',
    '3 подписки · Аватар не восстанавливался',
  ],
  [
    'user.role.set',
    { role: 'MODERATOR', via: 'cli' },
    'role: moderator · from the command line',
    'роль: модератор · из командной строки',
  ],
  ['live.mute', { minutes: null }, 'until the live stream ends', 'до конца эфира'],
  ['case.assign', { of: 'no interest' }, '', ''],
  ['strike.revoke', null, '', ''],
  ['user.role.set', { role: 'OWNER', via: 'phone' }, unknown[0]!, unknown[1]!],
  [
    'sanction.create',
    { type: 'MUTE', days: 0 },
    ...both('No writing or posting', 'Запрет писать и публиковать'),
  ],
  ['sanction.revoke', ['MUTE'], unknown[0]!, unknown[1]!],
  ['made.later', { type: 'MUTE' }, unknown[0]!, unknown[1]!],
])('%s with %j', (action, meta, ...expected) => {
  // The rest parameter gathers the last two columns into the same [en, ru] shape that `told`
  // returns.
  expect(told(action, meta)).toEqual(expected)
})

/** Followed by what no version describes. */
function both(en: string, ru: string): [string, string] {
  // What is understood stays in front, and the sentence for the unknown comes after it: a mute
  // with 0 days still tells its type.
  return [`${en} · ${unknown[0]}`, `${ru} · ${unknown[1]}`]
}

// Columns: action, key, the two English forms, then the three Russian ones, with # where the
// number goes.
test.each([
  ['sanction.create', 'days', 'for # day', 'for # days', 'на # день', 'на # дня', 'на # дней'],
  ['live.mute', 'minutes', 'for # minute', 'for # minutes', 'на # минуту', 'на # минуты', 'на # минут'],
  ['invite.issue', 'uses', 'for # person', 'for # people', 'на # человека', 'на # человека', 'на # человек'],
  ['account.restore', 'posts', '# post', '# posts', '# публикация', '# публикации', '# публикаций'],
  ['account.restore', 'follows', '# follow', '# follows', '# подписка', '# подписки', '# подписок'],
  [
    ...['account.restore', 'comments', '# comment', '# comments'],
    ...['# комментарий', '# комментария', '# комментариев'],
  ],
  [
    ...['account.restore', 'invites', '# invitation', '# invitations'],
    ...['# приглашение', '# приглашения', '# приглашений'],
  ],
  [
    ...['account.restore', 'postTags', '# post tag', '# post tags'],
    ...['# отметка в публикациях', '# отметки в публикациях', '# отметок в публикациях'],
  ],
  [
    ...['account.restore', 'postLikes', '# post like', '# post likes'],
    ...['# лайк к публикациям', '# лайка к публикациям', '# лайков к публикациям'],
  ],
  [
    ...['account.restore', 'commentLikes', '# comment like', '# comment likes'],
    ...['# лайк к комментариям', '# лайка к комментариям', '# лайков к комментариям'],
  ],
])('%s counts %s', (action, key, one, other, ...russian) => {
  // Which Russian form each number takes, as an index into the last three columns. 21 goes with 1
  // and 11 goes with 5, so a rule that looked only at the last digit would fail on 11.
  const russianForms = { 1: 0, 2: 1, 5: 2, 11: 2, 21: 0 }
  for (const [n, form] of Object.entries(russianForms)) {
    // `Object.entries` gives the numbers as strings. English keeps its first form for 1 alone, so
    // 21 days are "for 21 days" beside "на 21 день".
    const expected = [n === '1' ? one! : other!, russian[form]!].map(each => each.replace('#', n))
    // Back to a number, since a count written as a string is not accepted as one.
    expect(told(action!, { [key!]: Number(n) })).toEqual(expected)
  }
})

/**
 * Keys that `describe` treats in different ways, so that generated objects often reach its
 * branches instead of being passed over.
 */
const keys = [
  'decision',
  'type',
  'days',
  'reason',
  'note',
  'removed',
  'strikes',
  'ladder',
  'role',
  'via',
  'avatar',
]
/**
 * Real values mixed with names that plain objects inherit: `constructor` and `__proto__` would be
 * found by a lookup that did not ask for own properties.
 */
const names = ['VIOLATION', 'BAN', 'WARNING', 'SPAM', 'MODERATOR', 'cli', 'constructor', '__proto__', '']
const value = fc.oneof(fc.constantFrom(...names), fc.nat(), fc.jsonValue())
/**
 * Either any JSON at all, including null, lists and bare strings, or an object with familiar keys
 * and often unfitting values.
 */
const meta = fc.oneof(
  fc.jsonValue(),
  fc.dictionary(fc.constantFrom(...keys, 'limit', 'uses', 'posts'), value),
)
const actions = ['case.resolve', 'sanction.create', 'user.role.set', 'invite.issue', 'account.restore']

// Each generated pair is told in both languages, since a gap may be in one table only.
test('whatever the service writes into the log has words', () => {
  fc.assert(
    fc.property(fc.oneof(fc.constantFrom(...actions, ...names), fc.string()), meta, (action, details) => {
      for (const l10n of languages) {
        const texts = auditDetails(l10n, action, details)
        // The action is also passed as a target type, which must likewise end in words. A blank
        // detail here would mean that `auditDetails` let through something that goes without
        // saying.
        expect([auditActionLabel(l10n, action), auditTargetLabel(l10n, action), ...texts]).not.toContain('')
        // The check above would let undefined pass, so the type is asked for separately.
        expect(texts.every(each => typeof each === 'string')).toBe(true)
      }
    }),
    { numRuns: 2000 },
  )
})
