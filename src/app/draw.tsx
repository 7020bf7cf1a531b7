/*
 * Mounts the app's view with its scope, and reports errors whether or not a boundary caught them.
 * After an uncaught one React leaves the root empty, so `show` renders the view into it again,
 * after a pause.
 */
import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'
import { Backoff } from '@/core/backoff'
import { reporter } from '@/core/errors/reporter'
import type { Scope } from '@/platform/container/container'
import { ScopeProvider } from '@/platform/container/react'

/** Draws what lives as long as the app. If all of it breaks, it is drawn anew. */
export function draw(place: Element, scope: Scope, view: ReactNode) {
  const backoff = new Backoff([0, 1_000, 10_000, 60_000])
  let drawnAt = 0
  const root = createRoot(place, {
    onCaughtError: error => reporter.reportError(error, 'drawing a screen'),
    onUncaughtError: error => {
      reporter.reportError(error, 'drawing the app')
      // A drawing that held for more than a minute ends the row of failures; quicker ones move on
      // to longer pauses.
      if (performance.now() - drawnAt > 60_000) backoff.succeeded()
      void backoff.pause().then(show)
    },
  })
  const show = () => {
    drawnAt = performance.now()
    root.render(<ScopeProvider scope={scope}>{view}</ScopeProvider>)
  }
  show()
}
