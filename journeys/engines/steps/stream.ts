import type { Visit } from '../visit'

/** A stream before a crowd needs no media room. The WebKit here has MediaSource, which iPhones lack: it is removed. */
export async function watchStream({ hand, page, controls }: Visit) {
  const streams = await controls.as('mira', 'GET', 'live')
  const { id: streamId, title } = streams.find(({ viewers }: { viewers: number }) => viewers >= 50)
  await page.run(() => {
    const playsLists = document.createElement('video').canPlayType('application/vnd.apple.mpegurl')
    if (playsLists) Reflect.deleteProperty(window, 'MediaSource')
  })
  // Notes when a gift is heard. iPhones and this WebKit play no sound without a tap.
  await page.run(() => {
    const { play } = HTMLMediaElement.prototype
    HTMLMediaElement.prototype.play = async function () {
      await play.call(this)
      if (this instanceof HTMLAudioElement) Object.assign(window, { isGiftHeard: true })
    }
  })
  await hand.tap('LIVE', { kind: 'nav button' })
  await hand.tap(title)
  // Waits until the film has passed the place where it begins again.
  await hand.until(() =>
    [...document.querySelectorAll('video')].some(
      each => each.videoWidth > 0 && !each.paused && each.getVideoPlaybackQuality().totalVideoFrames > 250,
    ),
  )
  // The host's words lie in the middle of the picture, as large as they should be.
  await hand.until(() =>
    [...document.querySelectorAll<HTMLElement>('[data-plate]')].some(each => {
      const [words, picture] = [each, each.offsetParent!].map(one => one.getBoundingClientRect())
      const off = words!.left + words!.right - picture!.left - picture!.right
      const size = Number.parseFloat(getComputedStyle(each).fontSize) / picture!.width
      return Math.abs(off) < 2 && Math.abs(size - 0.05) < 0.001
    }),
  )
  // Gives one crown after another: on a busy machine, some are over before their picture or sound is there.
  const crown = { streamId, giftId: 'crown' }
  const giving = setInterval(() => controls.ask('POST', 'gifts', crown).catch(() => {}), 500)
  try {
    await hand.until(() => document.querySelector('[data-gift] > :is(canvas:not([hidden]), img)') !== null)
    // The sound must come although the last tap is long over.
    await hand.until(() => 'isGiftHeard' in window)
  } finally {
    clearInterval(giving)
  }
  await hand.tap('React')
  await hand.until(() =>
    [...document.querySelectorAll('canvas')].some(each => {
      const { data } = each.getContext('2d')!.getImageData(0, 0, each.width, each.height)
      return each.clientWidth === 96 && data.some(value => value > 0)
    }),
  )
  await hand.type('Say something…', 'Seen from here')
  await hand.tap('Close', { exact: true })
  await hand.find('Home', { kind: 'nav button' })
}
