/** Tab comes to a long row once, where the focus was last, and the arrow keys lead through it. Returns what ends that. */
export function oneStop(row: HTMLElement) {
  const buttons = () => [...row.querySelectorAll<HTMLElement>('button:not(:disabled, [aria-hidden="true"])')]
  let last: EventTarget | null = null
  const arrange = () => {
    const all = buttons()
    const stop = all.find(each => each === last) ?? all[0]
    for (const each of all) each.tabIndex = each === stop ? 0 : -1
  }
  arrange()
  const changes = new MutationObserver(arrange)
  changes.observe(row, { childList: true, subtree: true, attributeFilter: ['disabled', 'aria-hidden'] })

  const listening = new AbortController()
  const { signal } = listening
  const follow = ({ target }: FocusEvent) => {
    last = target
    arrange()
  }
  const press = (event: KeyboardEvent) => {
    const all = buttons()
    const place = all.indexOf(event.target as HTMLElement)
    const places: Record<string, number> = {
      ArrowLeft: place - 1,
      ArrowRight: place + 1,
      Home: 0,
      End: all.length - 1,
    }
    const next = all[places[event.key] ?? -1]
    if (!next) return
    event.preventDefault()
    next.focus({ preventScroll: true })
    // By itself, the browser leaves one that can be seen in part as it is.
    next.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }
  row.addEventListener('focusin', follow, { signal })
  row.addEventListener('keydown', press, { signal })
  return () => {
    changes.disconnect()
    listening.abort()
  }
}
