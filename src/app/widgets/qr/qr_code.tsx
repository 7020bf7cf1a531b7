import { encodeQR } from 'qr'
import { useMemo } from 'react'
import styles from './qr.module.css'

/** The quiet border that readers need around a code, in modules. */
const border = 4

/** As wide as what surrounds it: black on white, which every reader knows. */
export function QrCode({ text, label }: { text: string; label: string }) {
  const { size, modules } = useMemo(() => {
    const rows = encodeQR(text, 'raw', { ecc: 'high', border })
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
