/*
 * Shows one sanction in a dialog and tells its caller when the member can really see it.
 * Visibility is worked out from two things, the app being in the foreground and the page being the
 * current one. The button only closes the page; it is being visible, not the button, that counts
 * as seen.
 */
import { useEffect, useEffectEvent } from 'react'
import { Button } from '@/app/widgets/button/button'
import { Dialog } from '@/app/widgets/dialogs/dialog'
import { useLocalizations } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { appForegroundProvider } from '@/core/lifecycle/app_foreground'
import { sanctionReasonText } from '@/core/moderation/sanction_reason'
import { useWatch } from '@/platform/container/react'
import { useLife, usePage } from '@/platform/navigation/use_page'
import { type Sanction, sanctionTypeLabel } from '../domain/sanction'
import { SanctionIcon } from './sanction_icon'

const noticeTexts = texts({
  en: {
    endless: 'With no end date',
    // Functions and not plain strings, because the place of the inserted text may differ by
    // language.
    until: (end: string) => `Until ${end}`,
    reason: (text: string) => `Reason: ${text}`,
    warning: 'Repeated violations will lead to restrictions.',
    understood: 'Got it',
  },
  ru: {
    endless: 'Бессрочно',
    until: end => `До ${end}`,
    reason: text => `Причина: ${text}`,
    warning: 'Повторные нарушения приведут к ограничениям.',
    understood: 'Понятно',
  },
})

/**
 * The caller must bear being told more than once.
 */
interface SanctionNoticeProps {
  sanction: Sanction
  /** Called when the notice is really in front of the member: not covered, nor in an app in the background. */
  onSeen: () => void
}

/** Tells a member what was imposed on them, why and until when. */
export function SanctionNotice({ sanction: { type, reason, expiresAt }, onSeen }: SanctionNoticeProps) {
  const l10n = useLocalizations()
  const t = l10n.of(noticeTexts)
  const { nav, page } = usePage()
  const { isCurrent } = useLife()
  // Both must hold: an open dialog in a hidden app, or under another page, has not been seen.
  const isSeen = useWatch(appForegroundProvider) && isCurrent
  // Lets the effect call the latest callback without depending on it. Otherwise a new function
  // from the parent would run the effect again with nothing changed in what the member sees.
  const seen = useEffectEvent(onSeen)
  // Runs whenever visibility changes and tells only on turning visible. Covered and uncovered
  // again, the notice tells twice.
  useEffect(() => {
    if (isSeen) seen()
  }, [isSeen])
  // Worked out for warnings too, but their message has the hint about repeated violations in its
  // place.
  const end = expiresAt ? t.until(l10n.formatDateTime(expiresAt)) : t.endless
  return (
    <Dialog
      icon={SanctionIcon}
      title={sanctionTypeLabel(l10n, type)}
      message={[t.reason(sanctionReasonText(l10n, reason)), type === 'warning' ? t.warning : end].join(
        '\n\n',
      )}
    >
      <Button kind="text" onClick={() => nav.close(page)}>
        {t.understood}
      </Button>
    </Dialog>
  )
}
