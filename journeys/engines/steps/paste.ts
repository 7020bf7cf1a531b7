import type { Visit } from '../visit'

const control = '\uE009'

/** A message takes of a book what it can hold, before the browser lays out the rest, and the member can undo it. */
export async function pasteBook({ hand, page }: Visit) {
  await hand.tap('Messages')
  await hand.title('Messages')
  await hand.tap('Tom Hale')
  await hand.find('Message…', { kind: 'textarea' })
  await page.run(() => {
    const field = document.querySelector<HTMLTextAreaElement>('textarea[placeholder="Message…"]')!
    const note = () => void (field.dataset.laidOut = `${field.value.length}`)
    field.addEventListener('input', note, { capture: true, once: true })
    const book = document.createElement('textarea')
    book.ariaLabel = 'Book'
    book.style.cssText = 'position: fixed; top: 100px; height: 50px; z-index: 9'
    book.value = 'Слово '.repeat(10_000)
    document.body.append(book)
  })
  await hand.type('Book', `${control}ac`)
  await page.run(() => document.querySelector('[aria-label=Book]')!.remove())
  await hand.type('Message…', `${control}v`)
  await hand.until(() => document.querySelector('[data-laid-out="4000"]') !== null)
  await page.run(() => document.execCommand('undo'))
  await hand.until(() => document.querySelector<HTMLTextAreaElement>('[data-laid-out]')!.value === '')
  await page.back()
  await hand.title('Messages')
  await page.back()
  await hand.find('Home', { kind: 'nav button' })
}
