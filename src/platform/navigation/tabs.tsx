/*
 * Shows one stack for each tab and lets a finger drag the chosen one aside, with the neighbour
 * moving in next to it. While the finger moves, transforms are set directly on the boxes, past
 * React. Once it lifts, both boxes glide to their places, and only then does the navigator switch
 * tabs, which renders the new choice.
 */
import { type ReactNode, useEffect, useRef, useSyncExternalStore } from 'react'
import { prefersStillness } from '../screen/motion'
import css from './navigation.module.css'
import { Stack } from './stack'
import { followSwipe } from './swipe'
import { useLife, usePage } from './use_page'

const glideTime = 220

/**
 * The tabs of the page that holds them, side by side: the chosen one and its neighbour follow the
 * finger. `children` draws the bar below them.
 */
export function Tabs({ children }: { children: (tab: number) => ReactNode }) {
  const { nav, page } = usePage()
  const { isCurrent } = useLife()
  const tab = useSyncExternalStore(nav.listen, () => nav.tab)
  const body = useRef<HTMLDivElement>(null)

  useEffect(() => {
    if (!isCurrent) return
    const all = body.current!
    const boxes = [...all.children] as HTMLElement[]
    let beside: number | undefined // the neighbour in view

    const shift = (part: number, glide?: KeyframeAnimationOptions) => {
      // `part` is a share of the width: at -0.25 the chosen tab stands at -25% and its right
      // neighbour at 75%.
      const moves = [boxes[tab]!, boxes[beside!]!].map((box, i) => {
        const place = part + (i === 0 ? 0 : Math.sign(beside! - tab))
        const transform = `translateX(${place * 100}%)`
        if (glide) return box.animate({ transform }, glide).finished
        box.style.transform = transform
        return undefined
      })
      return Promise.all(moves)
    }
    const reset = () => {
      beside = undefined
      for (const box of boxes) {
        // Cancelling rejects the `finished` of a running glide, so an interrupted one never gets
        // to switch the tab.
        for (const glide of box.getAnimations()) glide.cancel()
        box.style.transform = ''
        delete box.dataset.beside
      }
    }
    const stop = followSwipe(all, {
      start: reset,
      move: dx => {
        const next = tab + (dx < 0 ? 1 : -1)
        if (next !== beside) {
          reset()
          // Beyond the first or last tab `beside` stays undefined: nothing moves, and `end` has
          // nothing to finish.
          if (!boxes[next]) return
          beside = next
          boxes[next].dataset.beside = ''
          nav.buildTab(next)
        }
        void shift(Math.max(-1, Math.min(1, dx / all.clientWidth)))
      },
      end: direction => {
        if (beside === undefined) return
        const next = beside
        // A flick back against the pull doesn't count, so the chosen tab returns.
        const isTaken = direction === (next > tab ? 'left' : 'right')
        shift(isTaken ? Math.sign(tab - next) : 0, {
          duration: prefersStillness() ? 0 : glideTime,
          easing: 'cubic-bezier(0.215, 0.61, 0.355, 1)',
          fill: 'forwards',
        }).then(
          () => (isTaken ? nav.switchTab(next) : reset()),
          () => {}, // a newer touch took over
        )
      },
    })
    return () => {
      stop()
      reset()
    }
  }, [nav, tab, isCurrent])

  return (
    <>
      <div className={css.tabs} ref={body}>
        {page.route.tabs!.map((route, i) => (
          <div key={route.path} className={css.tab} data-chosen={i === tab || undefined} inert={i !== tab}>
            <Stack nav={nav} tab={i} isChosen={i === tab} />
          </div>
        ))}
      </div>
      {children(tab)}
    </>
  )
}
