/*
 * Draws the line above a story: the author's avatar, a name, the story's age and a button that
 * calls `onClose`. It keeps no state, and the age is worked out from `createdAt` when it renders.
 */
import { X } from 'lucide-react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { IconButton } from '@/app/widgets/button/icon_button'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { UserName } from '@/features/people/presentation/user_name'
import type { Story } from '../domain/story'
import styles from './story_header.module.css'

const headerTexts = texts({
  en: { yours: 'Your story', close: 'Close' },
  ru: { yours: 'Ваша история', close: 'Закрыть' },
})

/** Whose story it is, and how old. */
export function StoryHeader({ story, onClose }: { story: Story; onClose: () => void }) {
  const t = useTexts(headerTexts)
  const l10n = useLocalizations()
  // `own` is present for the member's own story, and then "Your story" stands in place of the
  // author's display name.
  const { author, own, createdAt } = story
  return (
    <div className={styles.header}>
      <UserAvatar user={author} size={34} />
      <UserName user={author} text={own ? t.yours : author.displayName} />
      <span className={styles.age}>{l10n.formatShortAge(createdAt)}</span>
      <IconButton icon={X} label={t.close} onClick={onClose} />
    </div>
  )
}
