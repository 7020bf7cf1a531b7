import { type ReactNode, useId } from 'react'
import type { ColourMatrix } from '../../domain/edit/colour_matrix'
import styles from './coloured.module.css'

interface ColouredProps {
  /** Absent when all colours stay. */
  colours: ColourMatrix | undefined
  children: ReactNode
}

/**
 * A picture in other colours. The browser computes them as it paints; WebKit does so for images, but not for a large
 * canvas that was drawn upon.
 */
export function Coloured({ colours, children }: ColouredProps) {
  const id = `colours${useId().replace(/\W/g, '')}`
  return (
    <>
      {colours && (
        <svg aria-hidden="true" style={{ position: 'absolute', width: 0, height: 0 }}>
          <filter id={id} x="0" y="0" width="1" height="1" colorInterpolationFilters="sRGB">
            <feColorMatrix values={colours.join(' ')} />
          </filter>
        </svg>
      )}
      <div className={styles.coloured} style={colours && { filter: `url(#${id})` }}>
        {children}
      </div>
    </>
  )
}
