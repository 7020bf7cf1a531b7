import { memo, useEffect, useLayoutEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react'
import { Seen } from '../container/react'
import { Apart } from './apart'
import css from './navigation.module.css'
import type { Navigator } from './navigator'
import type { Page } from './page'
import { followSwipe } from './swipe'
import { FrameContext, LifeContext, PageContext, useLife } from './use_page'

interface StackProps {
  nav: Navigator
  /** The tab whose stack it is; the root stack when absent. */
  tab?: number
  isChosen?: boolean
}

/** The pages of one stack, one above the other. Covered ones stay as they are, unseen and out of reach. */
export function Stack({ nav, tab, isChosen = true }: StackProps) {
  const holder = useLife()
  const all = useSyncExternalStore(nav.listen, () => nav.pages)
  const pages = useMemo(() => all.filter(page => page.tab === tab), [all, tab])
  const gone = useGone(pages)
  const top = pages.findLast(page => page.phase !== 'leaving')
  const lowestSeen = pages.findLastIndex(page => page.phase === 'here' && !page.isSeeThrough)
  const frames = pages.map((page, i) => (
    <Frame
      key={page.id}
      nav={nav}
      page={page}
      phase={page.phase}
      isTop={page === top}
      hasFocus={page === nav.top}
      isCovered={i < lowestSeen}
      isCurrent={holder.isCurrent && isChosen && page === top}
      isPainted={holder.isPainted && isChosen && i >= lowestSeen}
    />
  ))
  return [...frames, ...gone.map(page => <Frame key={page.id} nav={nav} page={page} {...unseen} isGone />)]
}

const unseen = {
  phase: 'here',
  isTop: false,
  hasFocus: false,
  isCovered: true,
  isCurrent: false,
  isPainted: false,
} as const

/** Pages that have just gone. Their frames stay a moment longer, empty: what fails as a page ends fails in its frame. */
function useGone(pages: readonly Page[]) {
  const [{ last, gone }, keep] = useState({ last: pages, gone: [] as readonly Page[] })
  if (last !== pages) keep({ last: pages, gone: [...gone, ...last.filter(page => !pages.includes(page))] })
  useEffect(() => {
    if (gone.length === 0) return
    const timer = setTimeout(() => keep(now => ({ ...now, gone: [] })))
    return () => clearTimeout(timer)
  }, [gone])
  return gone
}

interface FrameProps {
  nav: Navigator
  page: Page
  phase: Page['phase']
  isGone?: boolean
  /** Whether it is the top page of its own stack. */
  isTop: boolean
  /** On top of everything: the keyboard belongs to it. */
  hasFocus: boolean
  isCovered: boolean
  isCurrent: boolean
  isPainted: boolean
}

const Frame = memo(function Frame(props: FrameProps) {
  const { nav, page, phase, isGone = false, isTop, hasFocus, isCovered, isCurrent, isPainted } = props
  const [frame, setFrame] = useState<HTMLElement | null>(null)
  const content = useMemo(
    () => (
      <PageContext value={{ nav, page }}>
        <Apart broken={nav.broken}>{isGone ? null : page.route.build(page)}</Apart>
      </PageContext>
    ),
    [nav, page, isGone],
  )
  const life = useMemo(() => ({ isCurrent, isPainted }), [isCurrent, isPainted])

  useLayoutEffect(() => {
    if (!frame || phase === 'here' || phase === 'held') return
    let isOver = false
    void whenStill(frame).then(() => {
      if (isOver) return
      if (phase === 'entering') nav.arrived(page)
      else nav.gone(page)
    })
    return () => {
      isOver = true
    }
  }, [nav, page, phase, frame])

  useEffect(() => {
    const { swipesAway } = page.route
    if (!frame || !hasFocus || !nav.canPop || !(swipesAway || ['page', 'fade'].includes(page.kind)))
      return undefined
    const stopAtEdge = swipeBack(nav, page, frame, 24)
    const stopAnywhere = swipesAway && swipeBack(nav, page, frame)
    return () => {
      stopAtEdge()
      if (stopAnywhere) stopAnywhere()
    }
  }, [nav, page, hasFocus, frame])

  useFocus(frame, hasFocus)

  return (
    <FrameContext value={frame}>
      <LifeContext value={life}>
        <div
          ref={setFrame}
          className={css.page}
          data-kind={page.kind}
          data-phase={phase}
          data-covered={isCovered || undefined}
          inert={!isTop}
          aria-hidden={!isTop || undefined}
          tabIndex={-1}
        >
          <Seen when={isPainted}>{content}</Seen>
        </div>
      </LifeContext>
    </FrameContext>
  )
})

/** The keyboard's focus goes into the page that comes on top, and back to where it was when that closes. */
function useFocus(frame: HTMLElement | null, hasFocus: boolean) {
  const opener = useRef<Element>(undefined)
  useLayoutEffect(() => {
    if (!frame || !hasFocus) return
    const give = () => {
      const focused = document.activeElement
      // Whatever is focused and can still be used keeps it: a field of this page, the bar of the tabs.
      if (focused && focused !== document.body && !focused.closest('[inert]')) return
      const target = opener.current?.isConnected ? (opener.current as HTMLElement) : frame
      target.focus({ preventScroll: true })
    }
    give()
    // A press beside a popup closes it first, and then takes the focus away.
    const again = requestAnimationFrame(give)
    return () => {
      cancelAnimationFrame(again)
      const left = document.activeElement
      opener.current = left && frame.contains(left) ? left : undefined
    }
  }, [frame, hasFocus])
}

/** Waits for the moves that the style sheet starts; a spinner inside would never end. */
function whenStill(frame: HTMLElement) {
  // Nothing moves in a page that is not on the screen, so nothing would end.
  if (document.hidden) return Promise.resolve()
  const moves = frame.getAnimations({ subtree: true }).filter(move => {
    const { target } = move.effect as KeyframeEffect
    return target === frame || target?.matches('[data-moves]')
  })
  return Promise.allSettled(moves.map(move => move.finished))
}

/** The page follows a finger, or one from the left edge; let go, it closes as Back would close it. */
function swipeBack(nav: Navigator, page: Page, frame: HTMLElement, from?: number) {
  const hold = () => nav.hold(page)
  return followSwipe(frame, {
    from,
    to: 'right',
    // Few fingers land at the edge for anything else: the page below is painted in time.
    ...(from && { ready: hold }),
    start: () => {
      hold()
      frame.dataset.follows = ''
      frame.style.transition = 'none'
    },
    move: dx => {
      frame.style.transform = `translateX(${Math.max(0, dx)}px)`
    },
    end: direction => {
      frame.style.transition = frame.style.transform = ''
      if (direction === 'right') nav.dismiss(page)
      void whenStill(frame).then(() => {
        delete frame.dataset.follows
        nav.arrived(page)
      })
    },
  })
}
