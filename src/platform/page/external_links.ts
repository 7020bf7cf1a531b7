import { swallowRestOfDoubleTap } from '../touch/double_tap'

/** Opens an address outside of the app, within a tap only. Answers whether the browser has opened it. */
export function openExternally(url: URL): boolean {
  // With "noopener", `open` would return null also after a success.
  const opened = window.open(url.href, '_blank')
  if (opened) opened.opener = null
  swallowRestOfDoubleTap()
  return opened !== null
}
