// Tavo with its local service. `--dev` builds on the fly instead, shows changes at once and has the gallery.
import { once } from 'node:events'
import { readdirSync, readFileSync, statSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { fail, installPackages, root, run } from './setup.mjs'

installPackages()
const port = Number(process.env.PORT ?? 8080)

if (process.argv.includes('--dev')) {
  const servicePort = port + 1
  await needPorts('npm run dev', port, servicePort)
  const env = { PORT: port, SERVICE_PORT: servicePort }
  const page = `http://127.0.0.1:${port}`
  void run('tsx', ['watch', 'service/main.ts'], { env: { PORT: servicePort, PAGE: page }, show: true })
  console.log(`The gallery of shared views: http://localhost:${port}/gallery.html`)
  await run('vite', [], { env, show: true })
} else {
  await needPorts('npm start', port)
  const env = { PORT: port, APP_BUILD: nameOfBuild() }
  const build = await run('vite', ['build', '--logLevel', 'warn'], { env })
  if (!build.ok) fail(build.output)
  await run('tsx', ['service/main.ts'], { env, show: true })
}

/** Phones know a build by its number and take only higher ones, so here it is the time of the last change. */
function nameOfBuild() {
  const sources = ['src', 'public', 'pictures', 'tools'].flatMap(folder =>
    ['.', ...readdirSync(join(root, folder), { recursive: true })].map(file => join(folder, file)),
  )
  const files = [...sources, 'index.html', 'package.json', 'package-lock.json', 'vite.config.ts']
  const changed = Math.max(...files.map(file => statSync(join(root, file)).mtimeMs))
  const number = Math.floor(changed / 1000)
  const { version } = JSON.parse(readFileSync(join(root, 'package.json'), 'utf8'))
  return `${version.replace(/\d+$/, number)}+${number}`
}

/** Before anything is built: whoever listens there may be an earlier start. */
async function needPorts(command, ...ports) {
  for (const each of ports) {
    const server = createServer().listen(each, '127.0.0.1')
    const isFree = await once(server, 'listening').then(
      () => true,
      () => false,
    )
    server.close()
    if (!isFree)
      fail(`Port ${each} is taken, and ${command} needs ${ports.join(' and ')}. Choose another with PORT=…`)
  }
}
