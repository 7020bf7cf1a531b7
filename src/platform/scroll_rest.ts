/** Safari before 26.2 does not tell when scrolling ends: there it has ended when nothing moved for so long. */
const stillness = 100

/** Calls each time that a scroller has come to rest. Returns what ends it. */
export function whenScrollRests(scroller: HTMLElement, rested: () => void): () => void {
  const end = new AbortController()
  const { signal } = end
  if ('onscrollend' in window) {
    scroller.addEventListener('scrollend', rested, { signal })
    return () => end.abort()
  }
  let patience: ReturnType<typeof setTimeout>
  scroller.addEventListener(
    'scroll',
    () => {
      clearTimeout(patience)
      patience = setTimeout(rested, stillness)
    },
    { signal, passive: true },
  )
  return () => {
    end.abort()
    clearTimeout(patience)
  }
}
