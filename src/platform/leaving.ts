/** Until the returned function is called, the browser asks before it closes or reloads the page. iPhones don't. */
export function askBeforeLeaving(): () => void {
  const ask = (event: Event) => event.preventDefault()
  globalThis.addEventListener?.('beforeunload', ask)
  return () => globalThis.removeEventListener?.('beforeunload', ask)
}
