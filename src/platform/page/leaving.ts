const lockName = 'would be lost'

/**
 * For what ends with this page, a call or unsaved changes. Until the returned function is called, the browser asks before
 * it closes or reloads the page (iPhones don't), and `isLeftUnfinished` tells other windows.
 */
export function askBeforeLeaving(): () => void {
  const ask = (event: Event) => event.preventDefault()
  globalThis.addEventListener?.('beforeunload', ask)
  let release = () => {}
  const isOver = new Promise<void>(settle => {
    release = settle
  })
  // Outside of the browser there are no other windows.
  if ('document' in globalThis)
    navigator.locks?.request(lockName, { mode: 'shared' }, () => isOver).catch(() => {})
  return () => {
    globalThis.removeEventListener?.('beforeunload', ask)
    release()
  }
}

/** Whether something would be lost if the app went on in another window. */
export async function isLeftUnfinished(): Promise<boolean> {
  const { held } = (await navigator.locks?.query().catch(() => undefined)) ?? {}
  return held?.some(({ name }) => name === lockName) ?? false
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
