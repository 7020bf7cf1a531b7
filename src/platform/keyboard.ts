/**
 * The keyboard makes the page smaller: the field that it came for must lie in what is left. Chromium and Firefox do
 * that by `interactive-widget`; on iPhones the keyboard covers the page, so there we make it smaller ourselves.
 */
export function keepFocusInView() {
  const screen = window.visualViewport!
  const { style } = document.documentElement
  screen.addEventListener('resize', () => {
    // A page that is looked at from near shows less of itself, without any keyboard.
    const covered = screen.scale > 1 ? 0 : window.innerHeight - screen.height
    style.height = covered > 1 ? `${screen.height}px` : ''
    // The iPhone has moved the whole page up, to show a field that lay below.
    if (covered > 1) window.scrollTo(0, 0)
    if (document.activeElement?.matches('input, textarea'))
      document.activeElement.scrollIntoView({ block: 'nearest' })
  })
}
