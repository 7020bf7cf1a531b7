declare global {
  interface Window {
    letBannersGo(): void
  }
}

/**
 * Runs in the page. A banner stays for five seconds, which a busy machine may miss: from here on each stays until
 * `letBannersGo`.
 */
export function holdBanners() {
  const { setTimeout } = window
  const patient = (run: () => void, delay = 0, ...rest: unknown[]) =>
    setTimeout(run, delay > 4_000 && delay <= 5_000 ? 2 ** 31 - 1 : delay, ...rest)
  window.setTimeout = patient as typeof setTimeout
  window.letBannersGo = () => {
    window.setTimeout = setTimeout
    // The app looks at its waits again when somebody returns to it.
    document.dispatchEvent(new Event('visibilitychange'))
  }
}
