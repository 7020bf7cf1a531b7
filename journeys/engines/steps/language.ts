import type { Visit } from '../visit'

/** The words change at once, and stay changed after a reload, which keeps the page that was open. */
export async function changeLanguage({ hand, page }: Visit) {
  await hand.tap('Profile', { kind: 'nav button' })
  await hand.tap('Menu')
  await hand.tap('Settings')
  await hand.tap('Language', { exact: true })
  await hand.tap('Русский', { kind: 'label' })
  await hand.title('Язык')
  await page.run(() => {
    document.title = 'old'
    location.reload()
  })
  await hand.until(() => document.title !== 'old')
  await hand.tap('English', { kind: 'label' })
  await hand.title('Language')
  await page.back()
  await hand.title('Settings')
  await page.back()
  await hand.tap('Home', { kind: 'nav button' })
}
