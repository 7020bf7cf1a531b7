/*
 * Renders a button that opens a sheet with the people tagged in a picture. Choosing one closes the
 * sheet with that user as its result, and the profile is opened from there.
 */
import { User } from 'lucide-react'
import { AppSheetHeader } from '@/app/widgets/dialogs/sheet_page'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useOpenProfile } from '@/features/people/presentation/open_profile'
import { UserTile } from '@/features/people/presentation/user_tile'
import styles from './post_tags.module.css'

const tagTexts = texts({
  en: { who: "Who's in this photo", title: 'In this photo' },
  ru: { who: 'Кто на фото', title: 'На фото' },
})

/** A button on the picture that tells who is in it. */
export function PostTags({ users }: { users: readonly UserSummary[] }) {
  const t = useTexts(tagTexts)
  const { showAppSheet } = useDialogs()
  const openProfile = useOpenProfile()
  const open = async () => {
    // `close` hands the chosen user to this promise, so the navigation starts after the sheet has
    // its result and not inside the tile's click.
    const chosen = await showAppSheet<UserSummary>(close => (
      <>
        <AppSheetHeader title={t.title} />
        {users.map(user => (
          <UserTile key={user.id} user={user} onClick={() => close(user)} />
        ))}
      </>
    ))
    // A sheet closed without a choice opens no profile.
    if (chosen) openProfile(chosen)
  }
  return (
    <button
      type="button"
      className={styles.tags}
      title={t.who}
      aria-label={t.who}
      data-touch-target
      onClick={open}
    >
      <User size={16} aria-hidden="true" />
    </button>
  )
}
