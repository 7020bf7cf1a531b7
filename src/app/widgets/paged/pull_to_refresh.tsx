import { RefreshCw } from 'lucide-react'
import {
  createContext,
  type ReactNode,
  type RefObject,
  use,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react'
import { useUserActions } from '@/core/errors/react'
import { useTexts } from '@/core/l10n/react'
import { texts } from '@/core/l10n/texts'
import { type Opened, useOpened } from '@/core/values/use_opened'
import { PageContext } from '@/platform/navigation/use_page'
import { hideKeyboard } from '@/platform/screen/keyboard'
import { followGesture } from '@/platform/touch/gestures'
import { Spinner } from '../button/button'
import styles from './paged.module.css'
import { rowKeys, rowsEnd } from './row_keys'

const pullTexts = texts({
  en: { refresh: 'Refresh' },
  ru: { refresh: 'Обновить' },
})

/** How far the finger must go, in pixels. */
const enough = 96

interface Part extends Opened {
  refresh(): Promise<unknown>
}

const PartsContext = createContext<Set<Part> | undefined>(undefined)

/** For a part of a page that has content of its own: it is read as the page opens, and with each pull on the page. */
export function usePagePart(part: Part) {
  useOpened(part)
  const parts = use(PartsContext)
  useEffect(() => {
    parts?.add(part)
    return () => void parts?.delete(part)
  }, [parts, part])
}

interface PullToRefreshProps {
  /** Null for content that only scrolls. */
  refresh: (() => Promise<unknown>) | null
  scroller: RefObject<HTMLDivElement | null>
  /** Scrolling stops at each row, with the row at the top of the scroller. */
  snaps?: boolean
  /** For whoever uses keys; see `rowKeys`. */
  isOneStop?: boolean | undefined
  children: ReactNode
}

/**
 * A scroller whose content refreshes when it is pulled down at its top, or by a button that the keyboard finds there.
 * In a sheet the same finger pulls the sheet down.
 */
export function PullToRefresh({ refresh, scroller, snaps, isOneStop, children }: PullToRefreshProps) {
  const t = useTexts(pullTexts)
  const { runUserAction } = useUserActions()
  const [isBusy, setIsBusy] = useState(false)
  const [parts] = useState(() => new Set<Part>())
  const button = useRef<HTMLButtonElement>(null)
  const isInSheet = use(PageContext)?.page.kind === 'sheet'
  const canPull = refresh !== null && !isInSheet

  const run = async () => {
    setIsBusy(true)
    try {
      await runUserAction(() => Promise.all([refresh!(), ...[...parts].map(part => part.refresh())]))
    } finally {
      setIsBusy(false)
    }
  }
  const mayPull = useEffectEvent(
    ({ pointerType }: PointerEvent) => pointerType !== 'mouse' && !isBusy && scroller.current!.scrollTop <= 0,
  )
  const pulled = useEffectEvent(() => void run())
  useEffect(() => {
    if (!canPull) return
    const { style, dataset } = button.current!
    const follow = (distance: number) => {
      style.setProperty('--pulled', String(Math.min(distance / enough, 1.3)))
      if (distance > 0) dataset.pulled = ''
      else delete dataset.pulled
    }
    let top = 0
    let isPulling = false
    return followGesture(scroller.current!, {
      accepts: mayPull,
      fits: (dx, dy) => dy > Math.abs(dx),
      // Chromium alone knows `pan-down`.
      stopsScrolling: !CSS.supports('touch-action', 'pan-down'),
      ready: finger => {
        top = finger.clientY
      },
      start: () => {
        isPulling = true
      },
      move: ([finger]) => follow(Math.max(0, finger.clientY - top)),
      end: lifted => {
        if (!isPulling) return
        isPulling = false
        follow(0)
        if (lifted && lifted.clientY - top >= enough) pulled()
      },
    })
  }, [scroller, canPull])

  return (
    <div className={styles.pull}>
      {refresh && (
        <button
          ref={button}
          type="button"
          className={styles.refresh}
          aria-label={t.refresh}
          aria-busy={isBusy}
          onClick={() => isBusy || run()}
        >
          {isBusy ? <Spinner size={24} stroke={2.5} /> : <RefreshCw size={24} aria-hidden="true" />}
        </button>
      )}
      <div
        ref={scroller}
        className={`${styles.scroller} ${isInSheet ? styles.inSheet : ''}`}
        data-snaps={snaps}
        data-top={canPull ? '' : undefined}
        onScroll={canPull ? noteTop : undefined}
        onTouchMove={hideKeyboard}
        {...(isOneStop && rowKeys.top)}
      >
        <PartsContext value={parts}>{children}</PartsContext>
      </div>
      {isOneStop && <span {...rowsEnd} />}
    </div>
  )
}

/** Tells the style sheet that the list is at its top: there, a finger that goes down pulls instead of scrolling. */
function noteTop({ currentTarget: { dataset, scrollTop } }: { currentTarget: HTMLElement }) {
  if (scrollTop <= 0) dataset.top = ''
  else delete dataset.top
}
