/*
 * Makes its children a button that opens the photo's own screen. Without `tap`, both a click and a
 * long press open it. With `tap`, the click does that instead, and opening is left to the long
 * press and to an extra control beside the button.
 */
import { Maximize2 } from 'lucide-react'
import { type ReactNode, useRef } from 'react'
import { KeyWay } from '@/app/widgets/long_press/key_way'
import { useLongPress } from '@/app/widgets/long_press/use_long_press'
import { useTexts } from '@/core/l10n/react'
import type { UserSummary } from '@/features/people/domain/user_summary'
import { usePage } from '@/platform/navigation/use_page'
import { profilePhotoLocation } from '../../profile_locations'
import { photoTexts } from './photo_texts'

interface ProfilePhotoTargetProps {
  user: UserSummary
  /** What a short tap does instead. */
  tap?: { label: string; run: () => void } | undefined
  children: ReactNode
}

/** Around an avatar: a tap, however long, shows the photo as large as the screen. */
export function ProfilePhotoTarget({ user, tap, children }: ProfilePhotoTargetProps) {
  const t = useTexts(photoTexts)
  const { nav } = usePage()
  const button = useRef<HTMLButtonElement>(null)
  const open = () => void nav.push(profilePhotoLocation(user.id))
  // Null when the member has no avatar: a long press then has nothing to open.
  useLongPress(button, user.avatar ? open : null)
  // The title and the spoken label follow what a click does, so they change together with
  // `onClick`.
  return (
    <>
      <button
        ref={button}
        type="button"
        title={tap?.label ?? t.zoom}
        aria-label={tap?.label ?? t.zoom}
        onClick={tap?.run ?? open}
      >
        {children}
      </button>
      {tap && user.avatar && <KeyWay icon={Maximize2} label={t.zoom} onClick={open} />}
    </>
  )
}
