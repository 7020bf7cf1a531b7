let ruler: HTMLElement | undefined

/**
 * The lines that a text field of this width makes of a text. Only the browser itself knows where they may end: after a
 * hyphen, between two emoji, in the middle of a long word. `font`: as in a style sheet.
 */
export function breakLines(text: string, font: string, width: number): readonly string[] {
  ruler ??= document.body.appendChild(document.createElement('div'))
  const place = 'position: fixed; top: 0; visibility: hidden'
  const breaks = 'white-space: pre-wrap; overflow-wrap: break-word'
  ruler.style.cssText = `${place}; ${breaks}; width: ${width}px; font: ${font}`
  const lines = text.split('\n').flatMap(line => linesIn(ruler!, line))
  ruler.textContent = ''
  return lines
}

function linesIn(element: HTMLElement, text: string): readonly string[] {
  element.textContent = text
  const starts = [0]
  const range = document.createRange()
  let last = Number.POSITIVE_INFINITY
  for (const { segment, index } of new Intl.Segmenter().segment(text)) {
    range.setStart(element.firstChild!, index)
    range.setEnd(element.firstChild!, index + segment.length)
    const { top, height } = range.getBoundingClientRect()
    if (top > last + height / 2) starts.push(index)
    last = top
  }
  return starts.map((start, i) => text.slice(start, starts[i + 1]))
}
