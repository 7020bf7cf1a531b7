/** In pixels. */
const fingertip = 48
/** In pixels: a control within a row that takes taps as a whole reaches no further around itself. */
const overRow = 8
/** In pixels: how close the looked-at points lie. Nothing that can be tapped is smaller. */
const mesh = 8
const controls = 'a, button, input, textarea, select, label, [role="slider"]'

/**
 * Small controls that have `data-touch-target` take taps from all around them, as far as a fingertip reaches: the
 * nearest one, and none that lands on another control.
 */
export function widenTouch() {
  let passedOn: Event | undefined
  const tapped = (event: MouseEvent) => {
    const control = event === passedOn ? undefined : controlNear(event)
    if (!control) return
    event.preventDefault()
    event.stopImmediatePropagation()
    // The event still names the place beside the control.
    passedOn = new PointerEvent('click', event)
    control.dispatchEvent(passedOn)
  }
  window.addEventListener('click', tapped, { capture: true })
}

function controlNear(event: MouseEvent) {
  const { target, clientX: x, clientY: y, detail } = event
  // A click by the keyboard, or by a mouse, which is precise.
  if (detail === 0 || (event as PointerEvent).pointerType === 'mouse') return undefined
  const hit = (target as Element).closest(controls)
  const isOn = ({ left, right, top, bottom }: DOMRect) => x >= left && x <= right && y >= top && y <= bottom
  if (hit && [...hit.getClientRects()].some(isOn)) return undefined

  const wayTo = (control: HTMLElement) => {
    const { left, top, width, height } = control.getBoundingClientRect()
    const [dx, dy] = [Math.abs(x - left - width / 2), Math.abs(y - top - height / 2)]
    const reach = (size: number) =>
      Math.max(size, Math.min(fingertip, hit ? size + 2 * overRow : fingertip)) / 2
    return dx <= reach(width) && dy <= reach(height) ? Math.hypot(dx, dy) : Number.POSITIVE_INFINITY
  }
  let nearest: HTMLElement | undefined
  let least = Number.POSITIVE_INFINITY
  // Looks for elements by points: so those that are covered, cut off or out of use are not found.
  for (let dx = -fingertip / 2; dx <= fingertip / 2; dx += mesh)
    for (let dy = -fingertip / 2; dy <= fingertip / 2; dy += mesh) {
      const found = document
        .elementFromPoint(x + dx, y + dy)
        ?.closest<HTMLElement>('[data-touch-target]:enabled')
      if (!found || found === nearest) continue
      const way = wayTo(found)
      if (way < least) [nearest, least] = [found, way]
    }
  return nearest
}
