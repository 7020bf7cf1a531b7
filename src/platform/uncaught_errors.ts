/** Hears of failures that nobody caught. */
export function listenToUncaughtErrors(heard: (error: unknown) => void): void {
  addEventListener('error', ({ error }) => {
    // Without an error it is only a remark of the browser, such as the one on "ResizeObserver loops".
    if (error != null) heard(error)
  })
  addEventListener('unhandledrejection', ({ reason }) => heard(reason))
}
