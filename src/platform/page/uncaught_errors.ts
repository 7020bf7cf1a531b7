/** Hears of failures that nobody caught. */
export function listenToUncaughtErrors(heard: (error: unknown) => void): void {
  const hear = (error: unknown) => {
    // Without an error it is only a remark of the browser, such as the one on "ResizeObserver loops".
    if (error != null) heard(error)
  }
  addEventListener('error', ({ error }) => hear(error))
  addEventListener('unhandledrejection', ({ reason }) => hear(reason))
}
