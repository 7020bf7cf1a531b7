/**
 * The keyboard makes the page smaller: the field that it came for must lie in what is left. Chromium and Firefox do
 * that by `interactive-widget`; on iPhones the keyboard covers the page, so there we make it smaller ourselves.
 */
export function keepFocusInView() {
  const screen = window.visualViewport!
  const { style } = document.documentElement
  screen.addEventListener('resize', () => {
    // A page that is zoomed in shows less of itself, without any keyboard.
    const isCovered = screen.scale === 1 && window.innerHeight - screen.height > 1
    style.height = isCovered ? `${screen.height}px` : ''
    // The bar of the iPhone that the page keeps clear of lies under the keyboard, too.
    style.setProperty('--inset-bottom', isCovered ? '0px' : '')
    // The iPhone has moved the whole page up, to show a field that lay below.
    if (isCovered) window.scrollTo(0, 0)
    if (isTyping()) document.activeElement!.scrollIntoView({ block: 'nearest' })
  })
}

/** Whether somebody is about to write, or does. */
export const isTyping = () => globalThis.document?.activeElement?.matches('input, textarea') === true

/** In pixels: no keyboard is lower, and no bar of a browser that comes and goes is higher. */
const leastKeyboard = 100

/** Androids put the keyboard away and leave the focus in the field. Returns what ends the waiting. */
export function whenKeyboardCloses(closed: () => void) {
  const screen = window.visualViewport!
  let { width, height: least } = screen
  const look = () => {
    if (screen.width === width && screen.height > least + leastKeyboard) return closed()
    least = screen.width === width ? Math.min(least, screen.height) : screen.height
    width = screen.width
  }
  screen.addEventListener('resize', look)
  return () => screen.removeEventListener('resize', look)
}

/** For lists below a field: whoever drags one has done with typing. */
export function hideKeyboard({ target }: { target: EventTarget }) {
  const field = document.activeElement as HTMLElement
  if (isTyping() && !field.contains(target as Node)) field.blur()
}
