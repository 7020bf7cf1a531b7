import { nextBuild } from '../../versions'
import type { Visit } from '../visit'

/** A newer build comes out, and takes the place of the one that runs. */
export async function takeUpdate({ hand, page, controls }: Visit) {
  await hand.until(
    async () => (await navigator.serviceWorker.getRegistration())?.active?.state === 'activated',
  )
  const next = nextBuild()
  await controls.ask('POST', 'releases', next)
  await page.run(() => location.reload())
  await hand.tap('Update', { exact: true })
  // The prompt at the foot offers the same, until the question lies above it.
  await hand.see('Tavo will close for a moment')
  await hand.tap('Install', { exact: true })
  await hand.until(
    name => document.querySelector<HTMLMetaElement>('meta[name=build]')?.content === name,
    `${next.versionName}+${next.versionCode}`,
  )
  await hand.find('Home', { kind: 'nav button' })
}
