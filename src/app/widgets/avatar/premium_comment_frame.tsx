import type { CSSProperties, ReactNode } from 'react'
import { type TavoPlusColor, tavoPlusTones } from '@/core/appearance/tavo_plus_color'
import styles from './premium_comment_frame.module.css'

interface PremiumCommentFrameProps {
  /** Without a colour, the content gets no frame. */
  color?: TavoPlusColor | undefined
  opacity?: number
  radius?: number
  children: ReactNode
}

/** Around what a member of Tavo+ wrote. A light runs along it once. */
export function PremiumCommentFrame({ color, opacity, radius = 12, children }: PremiumCommentFrameProps) {
  if (!color) return children
  const style = { '--light': tavoPlusTones[color].light, '--corner': `${radius}px`, opacity } as CSSProperties
  return (
    <div className={styles.framed}>
      {children}
      <div key={color} className={styles.border} style={style} />
    </div>
  )
}
