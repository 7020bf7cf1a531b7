/*
 * Waits for four providers at the same time, each with its own condition, so the slowest decides
 * when the first screen may be drawn.
 */
import { sessionProvider } from '@/core/auth/session'
import { serverConfigProvider } from '@/core/config/server_config'
import { appLanguageProvider } from '@/core/l10n/language'
import { loginFlowProvider } from '@/features/auth/presentation/login_flow'
import type { Provider, Scope } from '@/platform/container/container'

/** Settles when the first screen can be told: whose it is, in which language and by which rules. */
export async function firstScreenKnown(scope: Scope): Promise<void> {
  // Failed rules count as an answer, too: otherwise a phone without a network would wait here
  // instead of showing the error.
  await Promise.all([
    until(scope, appLanguageProvider, ({ busy }) => !busy),
    until(scope, serverConfigProvider, ({ value, error }) => value !== undefined || error !== undefined),
    until(scope, sessionProvider, ({ phase }) => phase !== 'restoring'),
    until(scope, loginFlowProvider, ({ isRestored }) => isRestored),
  ])
}

function until<T>(scope: Scope, provider: Provider<T>, isSo: (value: T) => boolean): Promise<void> {
  return new Promise(settle => {
    const look = () => {
      if (!isSo(scope.read(provider))) return
      stop()
      settle()
    }
    const stop = scope.subscribe(provider, look)
    // The value may fit already, and then no change might ever come to tell of it.
    look()
  })
}
