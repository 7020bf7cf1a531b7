/** The keyboard makes the page smaller: the field that it came for must lie in what is left. */
export function keepFocusInView() {
  addEventListener('resize', () => {
    if (document.activeElement?.matches('input, textarea'))
      document.activeElement.scrollIntoView({ block: 'nearest' })
  })
}
