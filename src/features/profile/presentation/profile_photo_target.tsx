import { type ReactNode, useRef } from 'react'
import { useLongPress } from '@/app/widgets/long_press/use_long_press'
import { useTexts } from '@/core/l10n/react'
import { usePage } from '@/platform/navigation/use_page'
import { profilePhotoLocation } from '../profile_locations'
import { photoTexts } from './photo_texts'

interface ProfilePhotoTargetProps {
  /** The member's id or username. */
  reference: string
  children: ReactNode
}

/** Around an avatar: a tap, however long, shows the photo as large as the screen. */
export function ProfilePhotoTarget({ reference, children }: ProfilePhotoTargetProps) {
  const t = useTexts(photoTexts)
  const { nav } = usePage()
  const button = useRef<HTMLButtonElement>(null)
  const open = () => void nav.push(profilePhotoLocation(reference))
  useLongPress(button, open)
  return (
    <button ref={button} type="button" title={t.zoom} aria-label={t.zoom} onClick={open}>
      {children}
    </button>
  )
}
