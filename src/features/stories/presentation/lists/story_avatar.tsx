import { UserAvatar } from '@/app/widgets/avatar/user_avatar'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { type Loaded, provider } from '@/platform/container/container'
import { useWatch } from '@/platform/container/react'
import { usePage } from '@/platform/navigation/use_page'
import type { Story } from '../../domain/story'
import { storyLocation } from '../../stories_locations'
import styles from './story_avatar.module.css'
import { storiesTodayProvider } from './story_lists'

const avatarTexts = texts({
  en: { stories: (name: string) => `${name}, Stories` },
  ru: { stories: name => `${name}, Истории` },
})

interface StoryAvatarProps {
  user: UserSummary
  size: number
  /** Asks the service whether there are stories. */
  isAsking: boolean
  /** What a tap does when there are none. */
  onClick: () => void
}

const notAsked = provider('notAsked', (): Loaded<readonly Story[]> => ({ busy: false }))

/** A member's face, which leads to their stories when a ring is around it. */
export function StoryAvatar({ user, size, isAsking, onClick }: StoryAvatarProps) {
  const t = useTexts(avatarTexts)
  const { nav } = usePage()
  const { value: stories = [] } = useWatch(isAsking ? storiesTodayProvider(user.id) : notAsked)
  const ring = stories.length === 0 ? undefined : stories.every(({ seen }) => seen) ? 'seen' : 'new'
  return (
    <button
      type="button"
      className={styles.avatar}
      // Without stories, the name beside the face leads to the same place: screen readers need only one of them.
      aria-hidden={!ring}
      tabIndex={ring ? 0 : -1}
      aria-label={t.stories(user.displayName)}
      onClick={ring ? () => void nav.push(storyLocation(user.id)) : onClick}
    >
      <UserAvatar user={user} size={size} ring={ring} />
    </button>
  )
}
