// How long it takes from a tap to the first picture: of the caller after "Accept", and of a stream that is opened.
// Beside each, a bare page with the same media client; they take turns.
import { chromium, type Page } from '@playwright/test'
import { filmingDevices } from '../journeys/fake_camera'
import { buildScript, servePage } from '../journeys/pages/serve'
import { Controls, hearsNews, signIn } from '../journeys/tavo'
import { startService } from '../service/service'
import { atMost } from './kit/budget'
import { within } from './kit/expecting'

/**
 * An odd number, so that the median is a time that was really measured.
 */
const rounds = 9
const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }

const service = await startService()
const controls = new Controls(service.address)
const browser = await chromium.launch({
  executablePath: process.env.CHROMIUM ?? 'chromium',
  args: filmingDevices(30),
})

interface Joined {
  call: { id: string }
  connection: { url: string; token: string }
}

/** What a member asks of the service, without a phone. */
async function signedIn(username: string) {
  const { userId, accessToken } = await controls.ask('POST', 'logins', { username })
  const headers = { authorization: `Bearer ${accessToken}`, 'content-type': 'application/json' }
  const post = async (path: string, body: object) =>
    (
      await fetch(`${service.address}/v1/${path}`, { method: 'POST', headers, body: JSON.stringify(body) })
    ).json()
  return { id: userId as string, accessToken: accessToken as string, post }
}

/**
 * Each page has a context of its own, which keeps the sessions of the members apart.
 */
async function newPage() {
  const context = await browser.newContext({ ...phone, baseURL: service.address, serviceWorkers: 'block' })
  // tsx keeps the names of functions by a helper that the page does not have.
  await context.addInitScript('globalThis.__name = each => each')
  return context.newPage()
}

/** Milliseconds from a tap on this button until somebody else's picture stands there. */
async function open(page: Page, name: string) {
  // A page in the background gets few animation frames or none, and the search for the picture
  // below runs on them.
  await page.bringToFront()
  const button = page.getByRole('button', { name }).first()
  await button.waitFor()
  // Not awaited here: the promise resolves only after the tap, which comes further down. The
  // listener has to be in place first.
  const seen = page.evaluate(
    () =>
      new Promise<number>(done => {
        const isTheirs = (each: HTMLVideoElement) => {
          // The picture of a playlist, not of a media room.
          if (each.src.startsWith('blob:')) return each.videoWidth > 0 && each.readyState > 1
          // The member's own camera is a fake device and shows up at once; without this test it
          // would pass for the other side.
          const [track] = (each.srcObject as MediaStream | null)?.getVideoTracks() ?? []
          return track && !track.label.startsWith('fake_device') && each.videoWidth > 0 && each.readyState > 1
        }
        addEventListener(
          'click',
          ({ timeStamp }) => {
            // Only videos with a size and a decoded frame pass, because isTheirs wants a
            // readyState above 1.
            const shown = () =>
              [...document.querySelectorAll<HTMLVideoElement>('video:not([inert])')].filter(isTheirs)
            // The tile that is tapped may play already.
            const before = shown()
            // Runs in the capture phase, before the button's own handlers, so the list holds just
            // what played before the tap. Elements are compared, so the picture must come in a
            // video that was not yet playing then.
            const look = () => {
              // Both clocks count from the start of the page, so the difference is the time since
              // the click itself, free of the delay between this process and the browser.
              if (shown().some(each => !before.includes(each))) done(performance.now() - timeStamp)
              else requestAnimationFrame(look)
            }
            look()
          },
          { capture: true, once: true },
        )
      }),
  )
  await button.tap()
  return within('the first picture', seen)
}

const [caller, callee, other] = await Promise.all(['kenji.mori', 'mira', 'tom.hale'].map(signedIn))
const { url, stop } = await servePage('rooms')
const callers = await newPage()
await callers.goto(url)
await callers.waitForFunction(() => window.rooms)
const app = await newPage()
await signIn(app, controls)
await hearsNews(controls, callee!.id)
const bare = await newPage()
await bare.goto('/control/blank')
// The script lives in the page's window, and another navigation would drop it. The rounds below
// therefore reuse this page without loading it anew.
await bare.evaluate(await buildScript('bare_call', { folder: 'bench/pages' }))

/**
 * Returns once the caller's camera and microphone are on, so their start is not counted in the
 * time after "Accept". The id serves to answer and to hang up.
 */
async function ring(userId: string) {
  const { call, connection }: Joined = await caller!.post('calls', {
    userId,
    kind: 'VIDEO',
    protocol: 'presence-v1',
  })
  await callers.evaluate(
    async ([url, token]) => {
      await window.rooms.join('caller', url, token)
      await window.rooms.members.get('caller')!.localParticipant.enableCameraAndMicrophone()
    },
    [connection.url, connection.token] as const,
  )
  return call.id
}

async function hangUp(callId: string) {
  await caller!.post(`calls/${callId}/hangup`, { connectionId: null })
  await callers.evaluate(() => window.rooms.members.get('caller')!.disconnect())
}

const times = { app: [] as number[], bare: [] as number[] }
// One call to each side per round, so that a machine that grows slower or faster weighs on both
// alike.
for (let round = 0; round < rounds; round++) {
  const toBare = await ring(other!.id)
  await bare.evaluate(([id, token]) => window.bareCall.ring(id, token), [toBare, other!.accessToken] as const)
  times.bare.push(await open(bare, 'Accept'))
  await hangUp(toBare)
  await bare.evaluate(() => window.bareCall.room.disconnect())

  const toApp = await ring(callee!.id)
  times.app.push(await open(app, 'Accept'))
  await hangUp(toApp)
  // The call has to be off the screen before the next round rings.
  await app.getByRole('navigation').waitFor()
}

await app.goto('/live')
const [stream] = (await controls.as('mira', 'GET', 'live')) as { id: string; title: string }[]
/**
 * The kind of playback is set for the service as a whole, before the first round, and holds for
 * both pages.
 */
async function watch(playback: 'webrtc' | 'hls') {
  const streams = { app: [] as number[], bare: [] as number[] }
  await controls.ask('PUT', 'live', { playback })
  for (let round = 0; round < rounds; round++) {
    await bare.evaluate(([id, token]) => window.bareCall.show(id, token), [
      stream!.id,
      other!.accessToken,
    ] as const)
    streams.bare.push(await open(bare, 'Watch'))
    // The bare page goes back to its start by hand, as it is never reloaded.
    await bare.evaluate(() => {
      window.bareCall.leave()
      return window.bareCall.room.disconnect()
    })

    streams.app.push(await open(app, stream!.title))
    await app.getByRole('button', { name: 'Close' }).tap()
    await app.getByRole('navigation').waitFor()
  }
  return streams
}
/**
 * One after the other and not at once: both runs use the same two pages and the same setting of
 * the service.
 */
const [host, playlist] = [await watch('webrtc'), await watch('hls')]

/**
 * Sorts a copy; of nine times it takes index 4, the fifth.
 */
const median = (list: number[]) => list.toSorted((a, b) => a - b)[list.length >> 1]!
const row = (...cells: string[]) => console.log(cells.map(cell => cell.padEnd(32)).join(''))
row('Calls and streams', 'measured', 'peer', 'budget')
// The keys become the names of the rows. With 900 ms in the app and 600 ms on the bare page, the
// ratio is 1.5, right at the budget.
for (const [what, { app, bare }] of Object.entries({ caller: times, host, playlist })) {
  const [own, peer] = [median(app), median(bare)]
  row(
    `first picture of the ${what}`,
    `${own.toFixed(0)} ms`,
    `a bare page: ${peer.toFixed(0)} ms`,
    `${atMost(1.5, own / peer)} times as long`,
  )
}
await browser.close()
await stop()
await service.close()
