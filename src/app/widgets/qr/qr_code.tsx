import { encodeQR } from 'qr'
import { useMemo } from 'react'
import styles from './qr.module.css'

/** The quiet border that readers need around a code, in modules. */
const border = 4

const squaresOf = (text: string) => encodeQR(text, 'raw', { ecc: 'high', border })

/** Which squares of a code are dark, row by row, without the border. */
export const bareSquares = (text: string): boolean[][] =>
  squaresOf(text)
    .slice(border, -border)
    .map(row => row.slice(border, -border))

/** A code as wide as what surrounds it: black on white, which every reader knows. */
export function QrCode({ text, label }: { text: string; label: string }) {
  const { size, modules } = useMemo(() => {
    const rows = squaresOf(text)
    const modules = rows.flatMap((row, y) => row.flatMap((isDark, x) => (isDark ? `M${x} ${y}h1v1h-1z` : [])))
    return { size: rows.length, modules: modules.join('') }
  }, [text])
  return (
    <svg
      className={styles.code}
      viewBox={`0 0 ${size} ${size}`}
      shapeRendering="crispEdges"
      role="img"
      aria-label={label}
    >
      <rect width={size} height={size} fill="#fff" />
      <path d={modules} />
    </svg>
  )
}
