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

  await page.back()
  await hand.tap('Following:')
  await hand.tap('Carlos Mendes')
  await hand.tap('More', { exact: true })
  await hand.find('', { kind: '[role=dialog]' })
  // Not by `history.back()`: in WebKit a second one takes the place of the first.
  for (let presses = 0; presses < 3; presses++) await page.back()
  await hand.tap('Home', { kind: 'nav button' })
  await hand.until(() => history.state.step === 0)
  await page.back()
  await hand.until(() => location.protocol === 'about:')
  await page.open(service.address)
  await hand.tap('Home', { kind: 'nav button' })
}
