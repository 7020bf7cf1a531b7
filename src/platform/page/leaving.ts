/** Until the returned function is called, the browser asks before it closes or reloads the page. iPhones don't. */
export function askBeforeLeaving(): () => void {
  const ask = (event: Event) => event.preventDefault()
  globalThis.addEventListener?.('beforeunload', ask)
  return () => globalThis.removeEventListener?.('beforeunload', ask)
}

const unstored = new Set<Promise<unknown>>()

/** For work that would be lost with the page: until it has ended, the app doesn't start again by itself. */
export function holdPageFor(work: Promise<unknown>) {
  const stopAsking = askBeforeLeaving()
  const end = () => {
    unstored.delete(work)
    stopAsking()
  }
  unstored.add(work)
  work.then(end, end)
}

/** Starts the app again, as soon as the phone has stored all that it was given. */
export async function reloadPage() {
  while (unstored.size > 0) await Promise.allSettled(unstored)
  location.reload()
}
