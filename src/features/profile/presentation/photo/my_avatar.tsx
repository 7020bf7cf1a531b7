/*
 * Puts the member's own avatar together with a camera button that opens a sheet of photo actions.
 * The outer component watches the providers and binds the operations; the view gets plain props,
 * so it can be drawn without a container behind it. A choice in the sheet comes back as a
 * function, which runs once the sheet has answered and leads to the picker or to the removal.
 */
import { Camera, Image, Trash2 } from 'lucide-react'
import { useDialogs } from '@/app/widgets/dialogs/use_dialogs'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import type { PhotoSource } from '@/features/media/data/media_picker'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { useWatch } from '@/platform/container/react'
import {
  avatarProvider,
  comingPhotoProvider,
  isAvatarChangingProvider,
  isAvatarLeavingProvider,
} from './avatar'
import { useChangeAvatar } from './change_avatar'
import { ComingAvatar } from './coming_avatar'
import styles from './my_avatar.module.css'
import { photoTexts } from './photo_texts'
import { ProfilePhotoTarget } from './profile_photo_target'

/** The member's own photo: to look at, to change and to remove. */
export function MyAvatar({ user }: { user: UserSummary }) {
  const avatar = useWatch(avatarProvider)
  const { runUserAction } = useUserActions()
  // These hooks are called inside the props, which is allowed because they run on every render in
  // the same order. Putting one behind a condition would break that.
  return (
    <MyAvatarView
      user={user}
      isChanging={useWatch(isAvatarChangingProvider)}
      isLeaving={useWatch(isAvatarLeavingProvider)}
      coming={useWatch(comingPhotoProvider)}
      choose={useChangeAvatar()}
      remove={() => runUserAction(() => avatar.remove())}
    />
  )
}

interface MyAvatarViewProps {
  user: UserSummary
  isChanging: boolean
  /** The change has not had to wait yet: for so long, there is no other one. */
  isLeaving?: boolean
  coming?: Blob | undefined
  choose: (source: PhotoSource) => unknown
  remove: () => unknown
}

export function MyAvatarView({ user, isChanging, isLeaving, coming, choose, remove }: MyAvatarViewProps) {
  const t = useTexts(photoTexts)
  const { showActionSheet } = useDialogs()
  const hasPhoto = user.avatar !== undefined
  const change = async () => {
    // Removal is offered for a photo still on its way too: with no avatar yet but `coming` set,
    // the sheet has three entries; with neither, two.
    const run = await showActionSheet(t.change, [
      { icon: Image, label: t.choose, value: () => choose('gallery') },
      { icon: Camera, label: t.take, value: () => choose('camera') },
      ...(hasPhoto || coming ? [{ icon: Trash2, label: t.remove, value: remove, destructive: true }] : []),
    ])
    // Without a choice there is nothing to run.
    await run?.()
  }
  const avatar = <ComingAvatar user={user} size={88} isChanging={isChanging} coming={coming} />
  // `|| undefined` drops `data-whole` when there is a photo; React would write a plain `false` out
  // as the text "false", which a selector for the attribute's presence still matches.
  return (
    <div className={styles.avatar}>
      {hasPhoto ? <ProfilePhotoTarget user={user}>{avatar}</ProfilePhotoTarget> : avatar}
      <button
        type="button"
        className={styles.change}
        data-touch-target
        data-whole={!hasPhoto || undefined}
        title={t.change}
        aria-label={t.change}
        disabled={isLeaving}
        onClick={change}
      >
        <Camera size={18} aria-hidden="true" />
      </button>
    </div>
  )
}
