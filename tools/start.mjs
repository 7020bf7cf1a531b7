// Tavo with its local service. `--dev` builds on the fly instead, shows changes at once and has the gallery.
import { fail, installPackages, run } from './setup.mjs'

installPackages()
const port = process.env.PORT ?? '8080'

if (process.argv.includes('--dev')) {
  const servicePort = String(Number(port) + 1)
  const env = { PORT: port, SERVICE_PORT: servicePort }
  const page = `http://127.0.0.1:${port}`
  void run('tsx', ['watch', 'service/main.ts'], { env: { PORT: servicePort, PAGE: page }, show: true })
  console.log(`The gallery of shared views: http://localhost:${port}/gallery.html`)
  await run('vite', [], { env, show: true })
} else {
  const build = await run('vite', ['build', '--logLevel', 'warn'])
  if (!build.ok) fail(build.output)
  await run('tsx', ['service/main.ts'], { env: { PORT: port }, show: true })
}
