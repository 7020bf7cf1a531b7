import { fileURLToPath } from 'node:url'
import fastify from 'fastify'
import { AppConfig, appConfigControls, appConfigRoutes } from './app_config'
import { appFiles } from './app_files'
import { guardControls } from './control'
import { answerErrors, conventions, refuseUnknown } from './conventions'
import { misbehave } from './faults'

export interface Service {
  readonly address: string
  close(): Promise<void>
}

/** Starts a service of its own, with a fresh world; without a port it takes a free one. */
export async function startService({ port = 0 }: { port?: number } = {}): Promise<Service> {
  const app = fastify({ forceCloseConnections: true, bodyLimit: 256 * 1024 })
  const config = new AppConfig()

  app.setErrorHandler(answerErrors)
  const faultControls = misbehave(app)

  await app.register(
    async control => {
      guardControls(control)
      faultControls(control)
      appConfigControls(control, config)
      refuseUnknown(control)
    },
    { prefix: '/control' },
  )
  await app.register(
    async v1 => {
      conventions(v1, config, () => undefined)
      appConfigRoutes(v1, config)
      refuseUnknown(v1)
    },
    { prefix: '/v1' },
  )
  appFiles(app, fileURLToPath(new URL('../dist', import.meta.url)))

  const address = await app.listen({ port, host: '127.0.0.1' })
  return { address, close: () => app.close() }
}
