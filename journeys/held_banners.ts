declare global {
  interface Window {
    letBannersGo(): void
  }
}

/**
 * Runs in the page. A banner stays for five seconds, which a busy machine may miss: from here on, what has more than these
 * milliseconds stays until `letBannersGo`. A message has four seconds.
 */
export function holdBanners(above: number) {
  const { setTimeout } = window
  const patient = (run: () => void, delay = 0, ...rest: unknown[]) =>
    setTimeout(run, delay > above && delay <= 5_000 ? 2 ** 31 - 1 : delay, ...rest)
  window.setTimeout = patient as typeof setTimeout
  window.letBannersGo = () => {
    window.setTimeout = setTimeout
    // The app looks at its waits again when somebody returns to it.
    document.dispatchEvent(new Event('visibilitychange'))
  }
}
