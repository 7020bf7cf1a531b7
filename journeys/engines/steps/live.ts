import { takeOnAir } from '../../streams'
import type { Visit } from '../visit'
import { hasMediaLine } from './call'

/** The local world always has somebody on air. Without a line for their picture, the chat is still there. */
export async function talkInStream({ hand, page, controls }: Visit) {
  const hasLine = await hasMediaLine(page)
  await hand.tap('LIVE', { kind: 'nav button' })
  await hand.tap('Ask me anything')
  if (hasLine)
    await hand.until(() =>
      [...document.querySelectorAll('video:not([inert])')].some(
        each => (each as HTMLVideoElement).srcObject && (each as HTMLVideoElement).currentTime > 1,
      ),
    )
  await hand.tap('Ask to join', { exact: true })
  await hand.tap('Camera and microphone')
  if (hasLine) await standOnStage({ hand, controls })
  else if (await page.run(() => 'RTCPeerConnection' in window))
    await hand.tap('Asked · cancel', { exact: true })
  else await hand.see("You can't go on air from this browser")
  await hand.find('Ask to join', { exact: true })

  await hand.type('Say something…', 'Hello from here')
  await hand.tap('Send', { exact: true })
  await hand.until(() => document.querySelector('[role=log]')?.textContent.includes('Hello from here'))
  await page.back()
  await hand.tap('Home', { kind: 'nav button' })
}

async function standOnStage({ hand, controls }: Pick<Visit, 'hand' | 'controls'>) {
  await hand.find('Asked · cancel', { exact: true })
  const streams = await controls.as('mira', 'GET', 'live')
  const { id, host } = streams.find(({ title }: { title: string }) => title.startsWith('Ask me anything'))
  const mine = await controls.idOf('mira')
  await takeOnAir(controls, host.username, id, mine)
  await hand.find('Flip camera', { exact: true })
  await hand.tap('Leave the air', { exact: true })
  await hand.tap('Leave the air', { exact: true })
}
