// WebKitGTK stands for iPhones. It has no touch, no iPhone's keyboard and no safe areas.
import { mkdir, writeFile } from 'node:fs/promises'
import { type Ask, EnginePage } from './engine_page'
import { answerOf, freePort, Programs, patience } from './programs'

/** With a tool bar of normal size, the window could not be as narrow as a phone. */
const style = `
  * { min-width: 0; padding: 0; margin: 0; border: 0; font-size: 1px; -gtk-icon-transform: scale(0.1) }`

export async function startWebkit() {
  const programs = await Programs.open('webkit')
  const { folder } = programs
  await mkdir(`${folder}/config/gtk-3.0`, { recursive: true })
  await writeFile(`${folder}/config/gtk-3.0/gtk.css`, style)

  // Xvfb chooses a free display and tells which.
  const screen = programs.start(
    'Xvfb',
    ['-displayfd', '1', '-screen', '0', '800x1200x24', '-nolisten', 'tcp'],
    { stdio: ['ignore', 'pipe', 'ignore'] },
  )
  const display = await new Promise(heard => screen.stdout!.once('data', heard))

  const port = await freePort()
  programs.start('WebKitWebDriver', [`--port=${port}`], {
    env: {
      DISPLAY: `:${String(display).trim()}`,
      GDK_BACKEND: 'x11',
      HOME: folder,
      XDG_CACHE_HOME: `${folder}/cache`,
      XDG_CONFIG_HOME: `${folder}/config`,
      XDG_DATA_HOME: `${folder}/data`,
      LANG: 'en_US.UTF-8',
      LANGUAGE: 'en',
      NO_AT_BRIDGE: '1',
      LIBGL_ALWAYS_SOFTWARE: '1',
      // iPhones know playlists without being told.
      WEBKIT_GST_ENABLE_HLS_SUPPORT: '1',
      // WebKit's own sandbox does not start inside of a container.
      WEBKIT_DISABLE_SANDBOX_THIS_IS_DANGEROUS: '1',
    },
  })
  const driver = `http://127.0.0.1:${port}`
  await answerOf(() => fetch(`${driver}/status`))
  // The preview of the Navigation API breaks Back, and iPhones do not have it either.
  const browserOptions = { args: ['--automation', '--features=!NavigationAPI'] }
  const { sessionId } = (await send(driver, 'POST', '/session', {
    capabilities: { alwaysMatch: { 'webkitgtk:browserOptions': browserOptions } },
  })) as { sessionId: string }
  return new EnginePage(
    (method, path, body) => send(`${driver}/session/${sessionId}`, method, path, body),
    programs.end,
  )
}

async function send(to: string, ...[method, path, body = {}]: Parameters<Ask>) {
  const content = method === 'POST' && { body: JSON.stringify(body) }
  const answer = await fetch(to + path, { method, ...content, signal: AbortSignal.timeout(patience) }).catch(
    cause => {
      throw new Error(`WebKit does not answer ${method} ${path}`, { cause })
    },
  )
  const { value } = (await answer.json()) as { value: { error?: string; message?: string } }
  if (!answer.ok) throw new Error(`${method} ${path}: ${value.error}: ${value.message}`)
  return value as unknown
}
