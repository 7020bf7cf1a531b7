import type { Visit } from '../visit'
import { hasMediaLine } from './call'

/** Somebody is always on air. Without a line for their picture, there is still what people say. */
export async function talkInStream({ hand, page }: Visit) {
  await hand.tap('LIVE', { kind: 'nav button' })
  await hand.tap('Ask me anything')
  await hand.type('Say something…', 'Hello from here')
  await hand.tap('Send', { exact: true })
  await hand.until(() => document.querySelector('[role=log]')?.textContent.includes('Hello from here'))
  if (await hasMediaLine(page))
    await hand.until(() =>
      [...document.querySelectorAll('video:not([inert])')].some(
        each => (each as HTMLVideoElement).srcObject && (each as HTMLVideoElement).currentTime > 1,
      ),
    )
  await page.back()
  await hand.tap('Home', { kind: 'nav button' })
}
