/*
 * Turns the watched user id into a promise that resolves once.
 */
import { sessionUserIdProvider } from '@/core/auth/session'
import type { Scope } from '@/platform/container/container'

/** Settles once somebody is signed in. */
export const firstLogin = (scope: Scope) =>
  new Promise<void>(come => {
    const look = () => {
      if (scope.read(sessionUserIdProvider) === undefined) return
      come()
      // Put off, since `stop` has no value yet if `listen` itself calls `look`.
      queueMicrotask(() => stop())
    }
    const stop = scope.listen(sessionUserIdProvider, look)
    look()
  })
