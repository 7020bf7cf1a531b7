import type { Visit } from '../visit'

/** Far back in a long conversation nothing moves while new messages come; then an answer is written. */
export async function readAndWrite({ hand, page, controls }: Visit) {
  await hand.tap('Messages')
  await hand.title('Messages')
  await hand.tap('Sofia Marques')
  await hand.find('Message…', { kind: 'textarea' })
  await hand.until(() => {
    const list = [...document.querySelectorAll('ul')].at(-1)!
    const { parentElement: box } = list
    const count = Number(list.querySelector('[aria-setsize]')?.getAttribute('aria-setsize'))
    const isFar = count > 150 && box!.scrollTop > 2000
    // Scrolls like a person, who waits near the top for older messages.
    if (!isFar) box!.scrollTop = Math.max(400, box!.scrollTop - 1500)
    return isFar
  })
  /** The first row in view, or the one with this text, and where it is. */
  const look = (text?: string) =>
    page.run(known => {
      const box = [...document.querySelectorAll('ul')].at(-1)!.parentElement!
      const { top, bottom } = box.getBoundingClientRect()
      const places = [...box.querySelectorAll('li[aria-posinset]')].map(row => ({
        text: row.textContent,
        top: row.getBoundingClientRect().top,
      }))
      return places.find(each => (known ? each.text === known : each.top >= top && each.top < bottom))
    }, text)
  // Waits until the list has come to rest.
  let place = await look()
  for (let rest = 0; rest < 10; rest++) {
    const now = await look()
    if (!now || now.text !== place?.text || now.top !== place.top) rest = 0
    place = now
  }

  const from = await controls.idOf('sofia.marques')
  const to = await controls.idOf('mira')
  await controls.ask('POST', 'messages', { from, to, count: 12, text: 'News' })
  await hand.until(() =>
    [...document.querySelectorAll('li')].some(each => each.textContent.includes('News 12')),
  )
  const now = await look(place!.text)
  if (!now || Math.abs(now.top - place!.top) > 1)
    throw new Error(`The page moved from ${JSON.stringify(place)} to ${JSON.stringify(now)}`)

  await hand.until(() => {
    const box = [...document.querySelectorAll('ul')].at(-1)!.parentElement!
    box.scrollTop = box.scrollHeight
    return box.textContent.includes('News 12')
  })
  await hand.type('Message…', 'Hello from here')
  await hand.tap('Send')
  await hand.find('Sent', { kind: 'li:last-of-type [role=img], [aria-label=Sent]' })
  await page.back()
  await hand.see('You: Hello from here')
  await page.back()
  await hand.find('Home', { kind: 'nav button' })
}
