import type { Visit } from '../visit'

/** A newer build comes out, and takes the place of the one that runs. */
export async function takeUpdate({ hand, page, controls }: Visit) {
  await hand.until(
    async () => (await navigator.serviceWorker.getRegistration())?.active?.state === 'activated',
  )
  await controls.ask('POST', 'releases', { versionCode: 334, versionName: '0.7.334' })
  await page.run(() => location.reload())
  await hand.tap('Update', { exact: true })
  await hand.see('Version 0.7.334 is out')
  await hand.tap('Install', { exact: true })
  await hand.until(
    () => document.querySelector<HTMLMetaElement>('meta[name=build]')?.content === '0.7.334+334',
  )
  await hand.find('Home', { kind: 'nav button' })
}
