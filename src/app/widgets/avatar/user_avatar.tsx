import type { CSSProperties } from 'react'
import type { TavoPlusColor } from '@/core/appearance/tavo_plus_color'
import type { Picture } from '@/core/pictures/picture'
import { unsignedMediaUrl } from '@/core/pictures/picture_address'
import { NetworkImage } from '../image/network_image'
import { PinchZoom } from '../pinch_zoom/pinch_zoom'
import styles from './avatar.module.css'
import { AvatarFrame } from './avatar_frame'
import { initialsOf } from './initials'

interface UserAvatarProps {
  user: {
    readonly displayName: string
    readonly avatar?: Picture | undefined
    readonly avatarFrame?: TavoPlusColor | undefined
  }
  /** The diameter in pixels. A ring adds 9. */
  size: number
  /** The ring tells of new or seen stories, or of a stream. */
  ring?: 'new' | 'seen' | 'live' | undefined
}

/** In pixels. Smaller photos can't be enlarged with two fingers: those would not fit on them. */
const pinchable = 72

/** A member's round photo, or the initials. Whatever it stands beside, or the button that holds it, says the name. */
export function UserAvatar({ user, size, ring }: UserAvatarProps) {
  const { displayName, avatar, avatarFrame } = user
  const photo = avatar && <NetworkImage picture={avatar} alt="" className={styles.photo} />
  return (
    <span className={styles.avatar} data-ring={ring} style={{ '--size': `${size}px` } as CSSProperties}>
      <i data-initials={initialsOf(displayName)} />
      {photo && size >= pinchable ? (
        <div className={styles.photo}>
          <PinchZoom imageKey={unsignedMediaUrl(avatar.url)} zoomed={() => photo}>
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
