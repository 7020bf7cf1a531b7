import type { Visit } from '../visit'

/** Back closes exactly the top thing, also when it is pressed faster than the page follows; the last one leaves. */
export async function goBack({ hand, page, service }: Visit) {
  await hand.tap('Profile', { kind: 'nav button' })
  await hand.tap('Menu')
  await hand.tap('Settings')
  await hand.tap('Who can message me', { exact: true })
  await hand.find('', { kind: '[role=dialog]' })
  await page.back()
  await hand.gone('', { kind: '[role=dialog]' })
  await hand.title('Settings')

  await hand.tap('Language', { exact: true })
  await hand.title('Language')
  await page.run(() => {
    for (const delay of [0, 30]) setTimeout(() => history.back(), delay)
  })
  await hand.tap('Home', { kind: 'nav button' })
  await hand.until(() => history.state.step === 0)
  await page.back()
  await hand.until(() => location.protocol === 'about:')
  await page.open(service.address)
  await hand.tap('Home', { kind: 'nav button' })
}
