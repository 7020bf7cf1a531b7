/*
 * Puts entries of the staff audit log into words: a title for the action, a label for the target
 * and a list of details. `detailKeys` decides which details of an action are told and in what
 * order; `auditDetails` picks those present and has each described. Inside, `describe` has three
 * kinds of answer: words, an empty string for what needs no mention, and undefined for what it
 * does not know. `describeAuditDetail` turns undefined into a sentence that says so, and
 * `auditDetails` then drops the empty ones and the repeats. Names from the service are looked up
 * as own properties, so odd ones end in a fallback text.
 */
import { isJsonObject } from '@/core/json'
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'
import { findSanctionReason, sanctionReasonText } from '@/core/moderation/sanction_reason'
import { findByApiName } from '@/core/network/api_enum'
import { reportReasonLabel, reportReasons } from '@/features/moderation/domain/report_reason'
import { sanctionTypeLabel, sanctionTypes } from '@/features/moderation/domain/sanction'
import { staffRoles } from '../../domain/staff_user'
import { staffRoleLabel } from '../staff_labels'
import { auditCounts } from './audit_counts'

/** What each action tells of itself, in this order. */
const detailKeys = {
  'case.resolve': [
    ...['decision', 'reason', 'note', 'removed', 'restored', 'strikes', 'strikesRevoked'],
    ...['ladder', 'escalated'],
  ],
  'case.assign': [],
  'sanction.create': ['type', 'days', 'reason'],
  'sanction.revoke': ['type'],
  'strike.create': ['reason', 'strikes'],
  'strike.revoke': [],
  'content.hide': [],
  'content.restore': [],
  'user.role.set': ['role', 'via'],
  'user.verified.set': ['isVerified'],
  'stream.stop': [],
  'live.host.warn': ['note'],
  'live_chat.delete': [],
  'live.mute': ['minutes'],
  'live.unmute': [],
  'live.ban': [],
  'live.unban': [],
  'invite.issue': ['uses', 'via'],
  'invite.policy.set': ['previous', 'limit'],
  'invite.moderator_limit.set': ['previous', 'limit'],
  'invite.user_limit.set': ['previous', 'limit'],
  'account.restore': [
    ...['posts', 'follows', 'comments', 'invites', 'postTags', 'postLikes', 'commentLikes'],
    ...['avatar', 'sessionsRestored', 'historicalHighlightFileUnavailable'],
  ],
} as const satisfies Readonly<Record<string, readonly string[]>>

/**
 * Derived from the table above, so an action added there also needs a title in `actionTitles`
 * before the types agree.
 */
type Action = keyof typeof detailKeys
/**
 * Asks for an own property, so an action called `constructor` is not taken for a known one. The
 * type guard is what lets `auditDetails` index `detailKeys`.
 */
const isKnown = (action: string): action is Action => Object.hasOwn(detailKeys, action)

const actionTitles = texts<Record<Action, string>>({
  en: {
    'case.resolve': 'Report reviewed',
    'case.assign': 'Took the report',
    'sanction.create': 'Restriction imposed',
    'sanction.revoke': 'Sanction lifted',
    'strike.create': 'Strike issued',
    'strike.revoke': 'Strike withdrawn',
    'content.hide': 'Content hidden',
    'content.restore': 'Content restored',
    'user.role.set': 'Role changed',
    'user.verified.set': 'Verification changed',
    'stream.stop': 'Stream stopped',
    'live.host.warn': 'Live host warned',
    'live_chat.delete': 'Live chat message deleted',
    'live.mute': 'Participant muted in live chat',
    'live.unmute': 'Participant unmuted in live chat',
    'live.ban': 'Participant banned from live stream',
    'live.unban': 'Participant allowed back into live stream',
    'invite.issue': 'Invitation issued',
    'invite.policy.set': 'Common invitation allowance changed',
    'invite.moderator_limit.set': 'Moderator invitation allowance changed',
    'invite.user_limit.set': 'Personal invitation allowance changed',
    'account.restore': 'Account restored',
  },
  ru: {
    'case.resolve': 'Жалоба рассмотрена',
    'case.assign': 'Жалоба взята в работу',
    'sanction.create': 'Санкция назначена',
    'sanction.revoke': 'Санкция снята',
    'strike.create': 'Страйк выдан',
    'strike.revoke': 'Страйк снят',
    'content.hide': 'Контент скрыт',
    'content.restore': 'Контент восстановлен',
    'user.role.set': 'Роль изменена',
    'user.verified.set': 'Верификация изменена',
    'stream.stop': 'Эфир остановлен',
    'live.host.warn': 'Ведущий эфира предупреждён',
    'live_chat.delete': 'Сообщение в чате эфира удалено',
    'live.mute': 'Участнику запрещено писать в чате эфира',
    'live.unmute': 'Участнику разрешено писать в чате эфира',
    'live.ban': 'Участник удалён из эфира',
    'live.unban': 'Участнику возвращён доступ к эфиру',
    'invite.issue': 'Приглашение выдано',
    'invite.policy.set': 'Изменён общий лимит приглашений',
    'invite.moderator_limit.set': 'Изменён лимит приглашений модератора',
    'invite.user_limit.set': 'Изменён персональный лимит приглашений',
    'account.restore': 'Аккаунт восстановлен',
  },
})

/**
 * Keyed by the target type as the service spells it; a type that is not listed gets
 * `unknownTarget`.
 */
const targetLabels = texts({
  en: {
    case: 'report',
    user: 'user',
    post: 'post',
    comment: 'comment',
    story: 'story',
    story_highlight: 'story highlight',
    message: 'direct message',
    live_stream: 'live stream',
    live_chat_message: 'live chat message',
    invite: 'invitation',
    invite_policy: 'Invitation policy',
  },
  ru: {
    case: 'жалоба',
    user: 'пользователь',
    post: 'публикация',
    comment: 'комментарий',
    story: 'история',
    story_highlight: 'подборка историй',
    message: 'личное сообщение',
    live_stream: 'эфир',
    live_chat_message: 'сообщение в чате эфира',
    invite: 'приглашение',
    invite_policy: 'Настройки приглашений',
  },
})

/**
 * The groups are looked up in two ways. `numbers`, `facts` and `endless` are keyed by the name of
 * the detail, while `decision` and `via` are keyed by its value.
 */
const detailTexts = texts({
  en: {
    unknownAction: 'Unrecognised action',
    unknownTarget: 'Unsupported target type',
    unknown: 'This version of the app cannot describe these details.',
    quoted: (words: string) => `"${words}"`,
    ladder: (sanction: string) => `by the ladder: ${sanction}`,
    role: (role: string) => `role: ${role}`,
    inherited: 'inherited',
    decision: { VIOLATION: 'violation', DISMISS: 'no violation' },
    via: { cli: 'from the command line' },
    endless: { days: 'with no end date', minutes: 'until the live stream ends' },
    numbers: {
      strikes: 'strikes',
      strikesRevoked: 'strikes withdrawn',
      previous: 'Previous limit',
      limit: 'New limit',
    },
    /** The words for true and for false; empty where that goes without saying. */
    facts: {
      removed: ['content removed', ''],
      restored: ['content restored', ''],
      escalated: ['escalated to an admin', ''],
      isVerified: ['badge given', 'badge removed'],
      avatar: ['Profile photo restored', 'Profile photo was not restored'],
      sessionsRestored: ['Previous sign-in sessions restored', 'Previous sign-in sessions were not restored'],
      historicalHighlightFileUnavailable: ['A story highlight file could not be restored', ''],
    },
  },
  ru: {
    unknownAction: 'Неизвестное действие',
    unknownTarget: 'Тип объекта не поддерживается',
    unknown: 'Описание этих сведений не поддерживается в этой версии приложения.',
    quoted: words => `«${words}»`,
    ladder: sanction => `по лестнице: ${sanction}`,
    role: role => `роль: ${role}`,
    inherited: 'общий',
    decision: { VIOLATION: 'нарушение', DISMISS: 'нарушения нет' },
    via: { cli: 'из командной строки' },
    endless: { days: 'бессрочно', minutes: 'до конца эфира' },
    numbers: {
      strikes: 'страйков',
      strikesRevoked: 'снято страйков',
      previous: 'Прежний лимит',
      limit: 'Новый лимит',
    },
    facts: {
      removed: ['контент снят', ''],
      restored: ['контент восстановлен', ''],
      escalated: ['эскалация админу', ''],
      isVerified: ['отметка выдана', 'отметка снята'],
      avatar: ['Аватар восстановлен', 'Аватар не восстанавливался'],
      sessionsRestored: ['Прежние сеансы входа восстановлены', 'Прежние сеансы входа не восстановлены'],
      historicalHighlightFileUnavailable: ['Не удалось восстановить файл подборки историй', ''],
    },
  },
})

/** Undefined for a name that is not there, whatever the service calls it. */
const at = <T>(texts: Readonly<Record<string, T>>, name: unknown): T | undefined =>
  typeof name === 'string' && Object.hasOwn(texts, name) ? texts[name] : undefined

/**
 * An action that is not in the table still gets a title, so a log row has a heading even when its
 * details cannot be told.
 */
export function auditActionLabel(l10n: AppLocalizations, action: string): string {
  return at(l10n.of(actionTitles), action) ?? l10n.of(detailTexts).unknownAction
}

export function auditTargetLabel(l10n: AppLocalizations, type: string): string {
  return at(l10n.of(targetLabels), type) ?? l10n.of(detailTexts).unknownTarget
}

/** Everything that is known of an action. What this version cannot describe, it says so of. */
export function auditDetails(l10n: AppLocalizations, action: string, meta: unknown): string[] {
  // Null means that a known action has nothing to add. It has to be asked before the next line,
  // which would answer null with the sentence for the unknown.
  if (isKnown(action) && meta === null) return []
  // A list is turned away as well: `['MUTE']` for `sanction.revoke` gives the sentence for the
  // unknown.
  if (!isKnown(action) || !isJsonObject(meta)) return [l10n.of(detailTexts).unknown]
  // Walks the table and not the object, which fixes the order and passes over keys that the action
  // does not list: `{ of: 'no interest' }` on `case.assign` tells nothing. Days beside a WARNING
  // are left out, so `{ type: 'WARNING', days: 7 }` tells only of the warning.
  const told = detailKeys[action]
    .filter(key => Object.hasOwn(meta, key) && !(key === 'days' && meta.type === 'WARNING'))
    .map(key => describeAuditDetail(l10n, key, meta[key]))
  // Several details that cannot be described give the same sentence, and the set keeps it once, at
  // the place of the first. The filter then drops the empty strings of what goes without saying.
  return [...new Set(told)].filter(Boolean)
}

/** Empty for what goes without saying. */
export function describeAuditDetail(l10n: AppLocalizations, key: string, value: unknown): string {
  // It has to be `??`: with `||` an empty string, which means "say nothing", would turn into the
  // sentence for the unknown.
  return describe(l10n, key, value) ?? l10n.of(detailTexts).unknown
}

/**
 * -1, 2.5 and "3" all fail, and so does a number too large to be exact. Zero passes; the callers
 * decide what it means.
 */
const isCount = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0

/** Undefined for what this version does not know. */
function describe(l10n: AppLocalizations, key: string, value: unknown): string | undefined {
  const t = l10n.of(detailTexts)
  // Facts, numbers and counts are tried by key before the switch, so a key found in one of these
  // tables never reaches it.
  const fact = at(t.facts, key)
  // Position 0 is for true and 1 for false: `restored: false` gives an empty string, `avatar:
  // false` gives a sentence. Anything but a boolean is unknown.
  if (fact) return typeof value === 'boolean' ? fact[value ? 0 : 1] : undefined

  const number = at(t.numbers, key)
  if (number) {
    // Only a limit can be inherited, so `previous: null` reads "Previous limit: inherited", while
    // `strikes: null` falls to the next line and is unknown.
    if (value === null && (key === 'previous' || key === 'limit')) return `${number}: ${t.inherited}`
    // Zero is told here, unlike most counts below: `strikes: 0` reads "strikes: 0".
    return isCount(value) ? `${number}: ${value}` : undefined
  }

  // Each entry is a function that puts the number into the right plural form for the language.
  const count = at(l10n.of(auditCounts), key)
  if (count) {
    // Only `days` and `minutes` have such words. For other counts this is undefined, and that is
    // also the answer they give to null: `posts: null` is unknown.
    const endless = at(t.endless, key)
    if (value === null) return endless
    // A span of zero days or minutes has no meaning that could be told, so it counts as unknown
    // and not as endless.
    if (!isCount(value) || (value === 0 && endless)) return undefined
    // Nothing restored is not worth a mention: `{ posts: 0, follows: 3 }` tells only of the 3
    // follows. An invitation for zero people is still told.
    return value === 0 && key !== 'uses' ? '' : count(value)
  }

  /** The label of a value that the service names. */
  const labelled = <T extends string>(
    members: readonly T[],
    label: (l10n: AppLocalizations, member: T) => string,
  ) => {
    // A name that matches no member gives undefined, and so ends in the sentence for the unknown,
    // as the role `OWNER` does.
    const member = findByApiName(members, value)
    return member && label(l10n, member)
  }
  // Here the key picks how the value is read. A key added to `detailKeys` needs a case here or an
  // entry in one of the tables above, or else it is told as unknown.
  switch (key) {
    case 'decision':
      return at(t.decision, value)
    case 'via':
      return at(t.via, value)
    case 'type':
      return labelled(sanctionTypes, sanctionTypeLabel)
    case 'ladder':
      return labelled(sanctionTypes, (_, type) => t.ladder(sanctionTypeLabel(l10n, type)))
    case 'role':
      // Lower case because the label follows a prefix: `MODERATOR` reads "role: moderator".
      return labelled(staffRoles, (_, role) => t.role(staffRoleLabel(l10n, role).toLowerCase()))
    case 'note':
      if (value === null) return ''
      // The trimmed text only decides whether there is anything to quote: a note of blanks gives
      // an empty string and is left out. The quote itself keeps the note as it was written.
      return typeof value === 'string' ? value.trim() && t.quoted(value) : undefined
    case 'reason': {
      // A plain string is first sought among the report reasons. One that is not there is quoted
      // as it came, like "MADE_LATER", so a string is never told as unknown.
      if (typeof value === 'string') return labelled(reportReasons, reportReasonLabel) ?? t.quoted(value)
      const reason = findSanctionReason(value)
      // Words written by staff are quoted without a lookup, even when they happen to spell the
      // name of a reason.
      if (reason?.kind === 'staff') return t.quoted(reason.text)
      // Other kinds have a text of their own. A value that could not be read as a reason passes on
      // as undefined.
      return reason && sanctionReasonText(l10n, reason)
    }
    default:
      return undefined
  }
}
