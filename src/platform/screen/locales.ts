import { provider } from '../container/container'

/** The languages that the phone's owner prefers, best first, as in "ru-RU". */
export const preferredLocalesProvider = provider<readonly string[]>('preferredLocales', ref => {
  const heard = new AbortController()
  ref.onDispose(() => heard.abort())
  globalThis.addEventListener?.('languagechange', () => ref.invalidateSelf(), { signal: heard.signal })
  return globalThis.navigator?.languages ?? []
})
