/*
 * Holds the fixed list of reasons and their labels in English and Russian. The list is the single
 * source: the type is derived from it, readers check incoming JSON against it, and the report
 * sheet shows one row for each entry.
 */
import type { AppLocalizations } from '@/core/l10n/localizations'
import { texts } from '@/core/l10n/texts'

/** Why something is reported, a case is decided or a strike is given, in the order in which they are offered. */
export const reportReasons = [
  'spam',
  'harassment',
  'hate',
  'violence',
  'nudity',
  'childSafety',
  'selfHarm',
  'scam',
  'illegal',
  'impersonation',
  'other',
] as const

/**
 * The union of the listed names. It needs the list to be "as const", or it would widen to plain
 * string.
 */
export type ReportReason = (typeof reportReasons)[number]

/**
 * Reads a table that is declared further down, which works because it is looked up only when
 * called.
 */
export const reportReasonLabel = (l10n: AppLocalizations, reason: ReportReason) => l10n.of(labels)[reason]

const labels = texts<Record<ReportReason, string>>({
  en: {
    spam: 'Spam',
    harassment: 'Insults or bullying',
    hate: 'Hate or discrimination',
    violence: 'Violence or threats',
    nudity: 'Nudity or sexual content',
    childSafety: 'Harm to children',
    selfHarm: 'Self-harm or suicide',
    scam: 'Scam or fraud',
    illegal: 'Illegal goods or services',
    impersonation: 'Pretending to be someone else',
    other: 'Something else',
  },
  ru: {
    spam: 'Спам',
    harassment: 'Оскорбления или травля',
    hate: 'Ненависть или дискриминация',
    violence: 'Насилие или угрозы',
    nudity: 'Обнажённость или сексуальный контент',
    childSafety: 'Вред детям',
    selfHarm: 'Самоповреждение или суицид',
    scam: 'Мошенничество',
    illegal: 'Незаконные товары и услуги',
    impersonation: 'Выдаёт себя за другого',
    other: 'Другое',
  },
})
