import { X } from 'lucide-react'
import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { IconButton } from '@/app/widgets/button/icon_button'
import { Spoken } from '@/app/widgets/spoken/spoken'
import { useLocalizations, useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { UserName } from '@/features/people/presentation/user_name'
import type { Story } from '../../domain/story'
import styles from './story_header.module.css'

const headerTexts = texts({
  en: { yours: 'Your story', close: 'Close' },
  ru: { yours: 'Ваша история', close: 'Закрыть' },
})

interface StoryHeaderProps {
  story: Story
  /** The title of the highlight to which the story belongs here. */
  title: string | undefined
  /** Which of how many stories it is. Screen readers say so, with name and age, when another one comes. */
  spoken: string | undefined
  onClose: () => void
}

/** Whose story it is, and how old. */
export function StoryHeader({ story: { author, own, createdAt }, title, spoken, onClose }: StoryHeaderProps) {
  const t = useTexts(headerTexts)
  const l10n = useLocalizations()
  const openProfile = useOpenProfile()
  const isKept = title !== undefined
  const name = title ?? (own ? t.yours : author.displayName)
  const age = isKept ? l10n.formatRelativeDay(createdAt) : l10n.formatShortAge(createdAt)
  return (
    <div className={styles.header}>
      <div className={styles.author}>
        <UserAvatar user={author} size={34} />
        {isKept ? (
          <button type="button" className={styles.title} onClick={() => openProfile(author)}>
            {name}
          </button>
        ) : (
          <UserName user={author} text={name} />
        )}
        <span className={styles.age}>{age}</span>
      </div>
      <Spoken isNews>{spoken && [name, age, spoken].join(', ')}</Spoken>
      <IconButton icon={X} label={t.close} onClick={onClose} />
    </div>
  )
}
