import { networkInterfaces } from 'node:os'
import type { Visit } from '../visit'

/** Whether pictures can come to this engine from the media rooms of the local service. */
export async function hasMediaLine(page: Visit['page']) {
  if (!(await page.run(() => 'RTCPeerConnection' in window))) return false
  const addresses = Object.values(networkInterfaces()).flatMap(each => each ?? [])
  const isThere = addresses.some(each => each.family === 'IPv4' && !each.internal)
  if (!isThere)
    console.log(
      'Not tried: Firefox takes no media from a loopback address, and this machine has no other one.',
    )
  return isThere
}

/** Nino answers everybody, with a picture. An engine without WebRTC says so, and nobody's phone rings. */
export async function callFriend({ hand, page, controls }: Visit) {
  const canTalk = await page.run(() => 'RTCPeerConnection' in window)
  if (canTalk && !(await hasMediaLine(page))) return
  await hand.tap('Home', { kind: 'nav button' })
  await hand.tap('Messages')
  await hand.tap('Нино Гелашвили', { kind: 'main button' })
  await hand.tap('Video call', { exact: true })
  if (canTalk) {
    await hand.until(() =>
      [...document.querySelectorAll('video:not([inert])')].some(
        each => (each as HTMLVideoElement).videoHeight === 640 && (each as HTMLVideoElement).currentTime > 1,
      ),
    )
    await hand.tap('End', { exact: true })
    await hand.see('Outgoing video call')
  } else {
    await hand.see("Couldn't connect")
    if ((await controls.requests('/v1/calls')).length > 0) throw new Error('A phone rang for nothing')
  }
  await hand.find('Message…', { kind: 'textarea' })
  await page.back()
  await hand.title('Messages')
  await page.back()
  await hand.find('Home', { kind: 'nav button' })
}
