// Workers come and go, and each would build the same again: the run builds what they ask for, once, and not before.
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'

/** Names the address where the run answers its workers. Whatever has no such run (a figure) builds for itself. */
const variable = 'BUILDS'

/** Playwright calls this before the first journey, and what it gives back after the last. */
export default async function startBuilds() {
  const { buildScript, servePage } = await import('./serve')
  const scripts = new Map<string, Promise<string>>()
  const pages = new Map<string, ReturnType<typeof servePage>>()
  const server = createServer(async ({ url }, answer) => {
    const [, kind, name] = url!.split('/') as [string, 'page' | 'script', string]
    try {
      if (kind === 'script' && !scripts.has(name)) scripts.set(name, buildScript(name))
      if (kind === 'page' && !pages.has(name)) pages.set(name, servePage(name))
      answer.end(kind === 'script' ? await scripts.get(name) : (await pages.get(name))!.url)
    } catch (error) {
      answer.writeHead(500).end(String(error))
    }
  }).listen(0, '127.0.0.1')
  await once(server, 'listening')
  process.env[variable] = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return async () => {
    server.close()
    // A page that could not be built has failed its journeys already.
    for (const page of pages.values()) await page.then(({ stop }) => stop()).catch(() => {})
  }
}

async function ask(path: string) {
  const answer = await fetch(`${process.env[variable]}/${path}`)
  if (!answer.ok) throw new Error(await answer.text())
  return answer.text()
}

/** The address of a page of this folder. */
export const pageAddress = (name: string) => ask(`page/${name}`)

/** A script of this folder for `page.evaluate`. */
export const builtScript = async (name: string) =>
  process.env[variable] ? ask(`script/${name}`) : (await import('./serve')).buildScript(name)
