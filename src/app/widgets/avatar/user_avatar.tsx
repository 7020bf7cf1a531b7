import type { CSSProperties } from 'react'
import type { TavoPlusColor } from '@/core/appearance/tavo_plus_color'
import styles from './avatar.module.css'

interface UserAvatarProps {
  name: string
  avatarUrl?: string | undefined
  size: number
  frame?: TavoPlusColor | undefined
  /** Tells of stories. */
  ring?: 'new' | 'seen'
}

export function UserAvatar({ name, avatarUrl, size, ring }: UserAvatarProps) {
  const words = name.trim().split(/\s+/)
  const initials = words.slice(0, 2).map(word => [...word][0]?.toUpperCase())
  return (
    <span className={styles.avatar} data-ring={ring} style={{ '--size': `${size}px` } as CSSProperties}>
      {initials}
      {avatarUrl && <img src={avatarUrl} alt="" />}
    </span>
  )
}
