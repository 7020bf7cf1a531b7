const touches = ['pointerup', 'touchend', 'keydown', 'click'] as const

/**
 * A page that nobody has touched may not sound. `start` is tried within each touch and key press from now on, until it
 * has worked, or the returned function is called.
 */
export function startWithTouch(start: () => Promise<unknown>) {
  const waiting = new AbortController()
  const attempt = () =>
    start().then(
      () => waiting.abort(),
      () => {},
    )
  for (const touch of touches)
    document.addEventListener(touch, () => void attempt(), { capture: true, signal: waiting.signal })
  return () => waiting.abort()
}
