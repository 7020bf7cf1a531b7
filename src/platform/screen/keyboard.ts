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

/** For lists below a field: whoever drags one has done with typing. */
export function hideKeyboard({ target }: { target: EventTarget }) {
  const field = document.activeElement as HTMLElement
  if (isTyping() && !field.contains(target as Node)) field.blur()
}
