/*
 * Lays an SVG with three sparkles over an avatar and hands the colours and the stroke width to the
 * stylesheet as custom properties. The origin of the drawing is its centre, so a sparkle needs
 * only an angle and the radius.
 */
import type { CSSProperties } from 'react'
import { type TavoPlusColor, tavoPlusTones } from '@/core/appearance/tavo_plus_color'
import styles from './avatar_frame.module.css'

const star = 'M0-1Q.24-.24 1 0 .24.24 0 1-.24.24-1 0-.24-.24 0-1'
const heart = 'M0 .85C-2-.55-.65-1.55 0-.5.65-1.55 2-.55 0 .85'

/** The angle of each sparkle on the ring, and its size. */
const sparkles = [
  [-0.94, 1],
  [-0.25, 0.64],
  [2.25, 0.79],
] as const

/** What a member of Tavo+ wears around the photo. A light runs around it once. */
export function AvatarFrame({ kind, size }: { kind: TavoPlusColor; size: number }) {
  const { light, dark } = tavoPlusTones[kind]
  // Follows the size between two limits: 62 gives 2.48, while 24 would give 0.96 and gets 1.1.
  const stroke = clamp(1.1, 0.04 * size, 3.2)
  const radius = size / 2 - stroke
  const sparkle = clamp(1.65, 0.062 * size, 5.2)
  const style = { '--light': light, '--dark': dark, '--stroke': `${stroke}px` } as CSSProperties
  return (
    <span className={styles.frame} style={style}>
      <svg viewBox={`${-size / 2} ${-size / 2} ${size} ${size}`} aria-hidden="true">
        {sparkles.map(([angle, scale]) => {
          // In SVG y grows downwards, so the negative angles lie at the upper right and 2.25 at
          // the lower left.
          const place = `translate(${radius * Math.cos(angle)} ${radius * Math.sin(angle)})`
          return (
            <g key={angle} transform={`${place} scale(${sparkle * scale})`}>
              <path d={kind === 'burgundy' ? heart : star} style={{ '--angle': angle } as CSSProperties} />
            </g>
          )
        })}
      </svg>
    </span>
  )
}

const clamp = (least: number, value: number, most: number) => Math.min(most, Math.max(least, value))
