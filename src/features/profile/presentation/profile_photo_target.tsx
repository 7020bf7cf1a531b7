import type { ReactNode } from 'react'
import { useTexts } from '@/core/l10n/react'
import { usePage } from '@/platform/navigation/use_page'
import { profilePhotoLocation } from '../profile_locations'
import { photoTexts } from './photo_texts'

interface ProfilePhotoTargetProps {
  /** The member's id or username. */
  reference: string
  children: ReactNode
}

/** Around an avatar: a tap shows the photo as large as the screen. */
export function ProfilePhotoTarget({ reference, children }: ProfilePhotoTargetProps) {
  const t = useTexts(photoTexts)
  const { nav } = usePage()
  return (
    <button
      type="button"
      title={t.zoom}
      aria-label={t.zoom}
      onClick={() => void nav.push(profilePhotoLocation(reference))}
    >
      {children}
    </button>
  )
}
