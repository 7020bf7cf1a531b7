import { memo, useEffect, useLayoutEffect, useMemo, useState, useSyncExternalStore } from 'react'
import { Seen } from '../container/react'
import { unasked } from '../touch/gestures'
import { Apart } from './apart'
import { useFocus } from './focus'
import css from './navigation.module.css'
import type { Navigator } from './navigator'
import type { Page } from './page'
import { followSwipe } from './swipe'
import { FrameContext, LifeContext, PageContext, useLife } from './use_page'

interface StackProps {
  nav: Navigator
  /** The tab whose stack is shown; the root stack when absent. */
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
  const inUse = pages.findLast(page => page.phase !== 'leaving' && !page.isUnasked)
  // A page that is out of sight would lose the keyboard.
  const lowestSeen = pages.findLastIndex(
    page => page.phase === 'here' && !page.isSeeThrough && !page.isUnasked,
  )
  const frames = pages.map((page, i) => (
    <Frame
      key={page.id}
      nav={nav}
      page={page}
      phase={page.phase}
      isInReach={page === top || page === inUse}
      hasFocus={page === nav.inUse}
      isCovered={i < lowestSeen}
      isCurrent={holder.isCurrent && isChosen && page === top}
      isPainted={holder.isPainted && isChosen && i >= lowestSeen}
    />
  ))
  return [...frames, ...gone.map(page => <Frame key={page.id} nav={nav} page={page} {...unseen} isGone />)]
}

const unseen = {
  phase: 'here',
  isInReach: false,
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
  /** Whether the page is on top of its own stack, or in use below something that somebody else has opened. */
  isInReach: boolean
  /** Whether it is the one page of all that is in use: the keyboard belongs to it. */
  hasFocus: boolean
  isCovered: boolean
  isCurrent: boolean
  isPainted: boolean
}

const Frame = memo(function Frame(props: FrameProps) {
  const { nav, page, phase, isGone = false, isInReach, hasFocus, isCovered, isCurrent, isPainted } = props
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

  useLayoutEffect(
    () => (frame && page.isUnasked ? unasked(frame, () => nav.seen(page)) : undefined),
    [nav, page, frame],
  )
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
          inert={!isInReach}
          aria-hidden={!isInReach || undefined}
          // The focus goes here as the page opens: then its name is read out.
          {...(!page.isSeeThrough && { role: 'group', 'aria-labelledby': page.titleId })}
          tabIndex={-1}
        >
          <Seen when={isPainted}>{content}</Seen>
        </div>
      </LifeContext>
    </FrameContext>
  )
})

/** Waits for the moves of the page itself that the style sheet starts; a spinner inside would never end. */
function whenStill(frame: HTMLElement) {
  // Nothing moves in a page that is not on the screen, so nothing would end.
  if (document.hidden) return Promise.resolve()
  const moves = frame.getAnimations({ subtree: true }).filter(move => {
    const { target } = move.effect as KeyframeEffect
    return target === frame || target?.matches('[data-moves]')
  })
  return Promise.allSettled(moves.map(move => move.finished))
}

/** The page follows a finger to the right, or only one from the left edge. Let go, it closes as Back would close it. */
function swipeBack(nav: Navigator, page: Page, frame: HTMLElement, from?: number) {
  const hold = () => nav.hold(page)
  return followSwipe(frame, {
    from,
    to: 'right',
    // Few fingers land at the edge for anything else, so the page below is painted as soon as one does.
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
