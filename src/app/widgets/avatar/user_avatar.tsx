import type { CSSProperties } from 'react'
import type { TavoPlusColor } from '@/core/appearance/tavo_plus_color'
import { NetworkImage } from '../image/network_image'
import { unsignedMediaUrl } from '../image/picture_address'
import { PinchZoom } from '../pinch_zoom/pinch_zoom'
import styles from './avatar.module.css'
import { AvatarFrame } from './avatar_frame'
import { initialsOf } from './initials'

interface UserAvatarProps {
  name: string
  avatarUrl?: string | undefined
  /** The diameter in pixels. A ring adds 9. */
  size: number
  avatarFrame?: TavoPlusColor | undefined
  /** Tells of stories, or of a stream. */
  ring?: 'new' | 'seen' | 'live' | undefined
}

/** Two fingers must fit on what they are to lift. */
const pinchable = 72

/** A member's round photo, or the initials. Whatever it stands beside, or the button that holds it, says the name. */
export function UserAvatar({ name, avatarUrl, size, avatarFrame, ring }: UserAvatarProps) {
  const photo = avatarUrl && <NetworkImage url={avatarUrl} alt="" className={styles.photo} />
  return (
    <span className={styles.avatar} data-ring={ring} style={{ '--size': `${size}px` } as CSSProperties}>
      <span aria-hidden="true">{initialsOf(name)}</span>
      {photo && size >= pinchable ? (
        <div className={styles.photo}>
          <PinchZoom imageKey={unsignedMediaUrl(avatarUrl)} zoomed={() => photo}>
            {photo}
          </PinchZoom>
        </div>
      ) : (
        photo
      )}
      {/* Another frame shines anew. */}
      {avatarFrame && <AvatarFrame key={avatarFrame} kind={avatarFrame} size={size} />}
    </span>
  )
}
