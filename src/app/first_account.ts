import { sessionProvider } from '@/core/auth/session'
import type { Scope } from '@/platform/container/container'

/** Settles once somebody is signed in, or at once where somebody has been: something of theirs may still wait here. */
export const firstAccount = (scope: Scope) =>
  new Promise<void>(come => {
    const look = () => {
      const session = scope.read(sessionProvider)
      if (session.phase === 'restoring') return
      if (session.phase === 'signedOut' && session.remainingIds?.size === 0) return
      come()
      queueMicrotask(() => stop())
    }
    const stop = scope.listen(sessionProvider, look)
    look()
  })
