// Tavo with its local service. `--dev` builds on the fly instead, shows changes at once and has the gallery.
import { once } from 'node:events'
import { createServer } from 'node:net'
import { fail, installPackages, run } from './setup.mjs'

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
  const env = { PORT: port, LOCAL_BUILD: 'yes' }
  const build = await run('vite', ['build', '--logLevel', 'warn'], { env })
  if (!build.ok) fail(build.output)
  await run('tsx', ['service/main.ts'], { env, show: true })
}

/** Called before anything is built, for an earlier start may still use the ports. */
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
