/*
 * Names the kinds of things that can be reported, with their labels. The type comes from the list,
 * and the reader of reports accepts only what the list holds, so a new kind starts there.
 */
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'

/** What a report, a case or a decision of the moderators can be about. */
export const reportTargets = [
  'user',
  'message',
  'story',
  'storyHighlight',
  'liveStream',
  'liveChatMessage',
  'post',
  'comment',
] as const

/**
 * Derived from the list, so the label tables below must name a new target too before they compile.
 */
export type ReportTarget = (typeof reportTargets)[number]

export const reportTargetLabel = (l10n: AppLocalizations, target: ReportTarget) => l10n.of(labels)[target]

const labels = texts<Record<ReportTarget, string>>({
  en: {
    user: 'Profile',
    message: 'Direct message',
    story: 'Story',
    storyHighlight: 'Story highlight',
    liveStream: 'Live stream',
    liveChatMessage: 'Live chat',
    post: 'Post',
    comment: 'Comment',
  },
  ru: {
    user: 'Профиль',
    message: 'Личное сообщение',
    story: 'История',
    storyHighlight: 'Подборка историй',
    liveStream: 'Эфир',
    liveChatMessage: 'Чат эфира',
    post: 'Публикация',
    comment: 'Комментарий',
  },
})
