// Tavo opened again: signed in, from the phone's copy, the processor slowed four times. Beside it a bare page that comes
// from its service worker, too, and shows one kept post after a tap. They take turns.
import { chromium } from '@playwright/test'
import fastify from 'fastify'
import { buildScript } from '../journeys/pages/serve'
import { Controls } from '../journeys/tavo'
import { startService } from '../service/service'
import { atMost } from './kit/budget'
import { within } from './kit/expecting'
import { type Phone, takePhone } from './kit/plain_page'

const rounds = 9
const slowness = 4
/** Nobody's thumb answers sooner to what they see. */
const reaction = 150
/** Whoever opens an app needs this long to find a tab. */
const glance = 500

const worker = `
  oninstall = event => event.waitUntil(caches.open('copy').then(copy => copy.addAll(['/', '/start.js'])))
  onfetch = event => event.respondWith(caches.match(event.request).then(kept => kept ?? fetch(event.request)))`
const bareScript = `
  const opening = indexedDB.open('kept', 1)
  opening.onupgradeneeded = () => opening.result.createObjectStore('posts').put('The sea in the morning', 1)
  const opened = new Promise(resolve => (opening.onsuccess = () => resolve(opening.result)))
  const button = document.body.appendChild(document.createElement('nav')).appendChild(document.createElement('button'))
  button.textContent = 'Home'
  button.onclick = async () => {
    const post = (await opened).transaction('posts').objectStore('posts').get(1)
    post.onsuccess = () => {
      const article = document.body.appendChild(document.createElement('article'))
      article.ariaLabel = 'Post by Mira'
      article.textContent = post.result
    }
  }
  navigator.serviceWorker.register('/worker.js')`

/** Runs before the page. Tavo and the bare page both begin with a bar of tabs, whose first one leads to posts. */
const watch = `{
  const until = find => new Promise(found => {
    const look = () => (find() ? found(performance.now()) : requestAnimationFrame(look))
    look()
  })
  const tab = () => document.querySelector('nav button')
  globalThis.times = (async () => {
    const tabs = await until(tab)
    await new Promise(passed => setTimeout(passed, GLANCE))
    const tap = performance.now()
    // A finger comes before its click, and all that nobody has asked for gives way to it.
    tab().dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))
    tab().click()
    const post = await until(() => document.querySelector('article[aria-label^="Post by"]'))
    return { tabs, post: post - tap }
  })()
}`

interface Times {
  tabs: number
  post: number
}

const kinds = {
  'at once': { glance: reaction },
  'after a glance': { glance },
  'without a network': { glance, offline: true },
}

const wait = (milliseconds: number) => new Promise(passed => setTimeout(passed, milliseconds))

async function start(
  phone: Phone,
  address: string,
  { glance, offline = false }: { glance: number; offline?: boolean },
) {
  const page = await phone.openPage()
  await page.send('Page.enable')
  await page.send('Network.enable')
  const line = { latency: 0, downloadThroughput: -1, uploadThroughput: -1 }
  await page.send('Network.emulateNetworkConditions', { offline, ...line })
  await page.send('Page.addScriptToEvaluateOnNewDocument', { source: watch.replace('GLANCE', `${glance}`) })
  await page.send('Emulation.setCPUThrottlingRate', { rate: slowness })
  await page.send('Page.navigate', { url: address })
  const times = await within(`the first post of ${address}`, page.read<Times>('times'))
  await page.close()
  return times
}

/** Makes the first visit, and waits for all that the app does then for the next start. */
async function visit(phone: Phone, address: string, prepare?: () => Promise<string>) {
  const page = await phone.openPage()
  if (prepare) {
    await page.send('Page.navigate', { url: `${address}/control/blank` })
    await wait(1000)
    await page.read(await prepare())
  }
  await page.send('Page.navigate', { url: address })
  await wait(3000)
  await page.read(`document.querySelector('nav button').click()`)
  await page.read('navigator.serviceWorker.ready.then(() => 0)')
  await wait(10_000)
  await page.close()
}

const bare = fastify()
bare.get('/', (_, reply) =>
  reply.type('text/html').send('<!doctype html><title>Bare</title><body><script src="/start.js"></script>'),
)
bare.get('/start.js', (_, reply) => reply.type('text/javascript').send(bareScript))
bare.get('/worker.js', (_, reply) => reply.type('text/javascript').send(worker))
const bareAddress = await bare.listen({ host: '127.0.0.1', port: 0 })

const tavo = await startService()
const browser = await chromium.launch({ executablePath: process.env.CHROMIUM ?? 'chromium' })
const sides = [
  { address: tavo.address, phone: await takePhone(browser), times: new Map<string, Times[]>() },
  { address: bareAddress, phone: await takePhone(browser), times: new Map<string, Times[]>() },
]
const [ours, theirs] = sides as [(typeof sides)[0], (typeof sides)[0]]
await visit(ours.phone, ours.address, async () => {
  const tokens = await new Controls(tavo.address).ask('POST', 'logins', { username: 'mira' })
  return `${await buildScript('plant_login')}; plantLogin(${JSON.stringify(tokens)}).then(() => 0)`
})
await visit(theirs.phone, theirs.address)

for (let round = 0; round < rounds; round++)
  for (const [kind, how] of Object.entries(kinds))
    for (const { phone, address, times } of sides)
      times.set(kind, [...(times.get(kind) ?? []), await start(phone, address, how)])
await browser.close()
await Promise.all([tavo.close(), bare.close()])

const row = (...cells: string[]) => console.log(cells.map(cell => cell.padEnd(32)).join(''))
/** Whatever else the machine does only adds to a figure. */
const lowerQuartile = (all: Times[], key: keyof Times) =>
  all.map(each => each[key]).sort((a, b) => a - b)[all.length >> 2]! / 1000
row('Tavo opened again', 'Tavo', 'a bare page', 'budget')
const [ownTabs, bareTabs] = sides.map(({ times }) => lowerQuartile([...times.values()].flat(), 'tabs')) as [
  number,
  number,
]
row(
  'until the tabs are there',
  `${ownTabs.toFixed(2)} s`,
  `${bareTabs.toFixed(2)} s`,
  atMost(6, ownTabs / bareTabs, ' times as long'),
)
for (const kind of Object.keys(kinds)) {
  const [own, peer] = sides.map(({ times }) => lowerQuartile(times.get(kind)!, 'post')) as [number, number]
  // The bare page shows its post too soon to measure anything by that. Its start tells how fast the machine is.
  const budget = atMost(1.5, own / bareTabs, ' times its start')
  row(`first post, ${kind}`, `${own.toFixed(2)} s`, `${peer.toFixed(2)} s`, budget)
}
