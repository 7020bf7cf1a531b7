/*
 * Shows a made-up comment by the member inside the premium frame, so that a highlight colour can
 * be judged before others see it. The one colour passed in sets both the frame and the tone of the
 * name.
 */
import { PremiumCommentFrame } from '@/app/widgets/avatar/premium_comment_frame'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { type TavoPlusColor, tavoPlusTones } from '@/core/appearance/tavo_plus_color'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import styles from './tavo_plus_settings.module.css'

const sampleTexts = texts({
  en: { comment: 'Hi! Glad to be here.' },
  ru: { comment: 'Привет! Рад быть здесь.' },
})

/** What a comment of the member would look like. */
export function HighlightSample({ user, color }: { user: UserSummary; color: TavoPlusColor }) {
  const t = useTexts(sampleTexts)
  // The display name steps in only when the username is null or undefined.
  return (
    <PremiumCommentFrame color={color}>
      <div className={styles.comment}>
        <UserAvatar user={user} size={36} />
        <div>
          <b style={{ color: tavoPlusTones[color].light }}>{user.username ?? user.displayName}</b>
          {t.comment}
        </div>
      </div>
    </PremiumCommentFrame>
  )
}
