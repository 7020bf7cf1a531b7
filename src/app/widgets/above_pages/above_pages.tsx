import type { ReactNode } from 'react'
import { createPortal } from 'react-dom'
import { Controller, controllerProvider } from '@/platform/container/container'
import { useOperations, useWatch } from '@/platform/container/react'
import styles from './above_pages.module.css'

class Layer extends Controller<Element | null> {
  readonly lay = (element: Element | null) => {
    this.state = element
  }
}

const layerProvider = controllerProvider('layerAbovePages', () => new Layer(null), { keepAlive: true })

/** A layer over the pages of the app. It is empty until somebody draws `AbovePages`. */
export function LayerAbovePages() {
  const { lay } = useOperations(layerProvider)
  return <div ref={lay} className={styles.layer} />
}

interface AbovePagesProps {
  /** From top to bottom. A tile may lie wherever the others leave it room, and what is only heard needs none. */
  place: 'unseen' | 'banner' | 'tile' | 'message'
  children: ReactNode
}

/** Draws what stays while pages come and go. Each place has room of its own, so that none covers another's buttons. */
export function AbovePages({ place, children }: AbovePagesProps) {
  const layer = useWatch(layerProvider)
  return (
    layer &&
    createPortal(
      <div className={styles.place} data-place={place}>
        {children}
      </div>,
      layer,
    )
  )
}
