import type { Visit } from '../visit'

/** Must be the last step, for the service does not come back. */
export async function startWithoutService({ hand, page, service }: Visit) {
  await hand.until(
    async () => (await navigator.serviceWorker.getRegistration())?.active?.state === 'activated',
  )
  await service.close()
  await page.open(service.address)
  await hand.find('Home', { kind: 'nav button' })
}
