/*
 * Draws `BrandMark` at 0.66 of the coin's size, 21.12 for 32, and hides its label from screen
 * readers.
 */
import type { CSSProperties } from 'react'
import { BrandMark } from '../brand/brand'
import styles from './tavo_coin_mark.module.css'

/** The coin beside prices and balances. */
export function TavoCoinMark({ size }: { size: number }) {
  return (
    <span className={styles.coin} style={{ '--size': `${size}px` } as CSSProperties} aria-hidden="true">
      <BrandMark size={size * 0.66} />
    </span>
  )
}
