import { fileURLToPath } from 'node:url'
import fastify from 'fastify'
import { accountControls, accountRoutes } from './accounts'
import { AppConfig, appConfigControls, appConfigRoutes } from './app_config'
import { appFiles } from './app_files'
import { backgroundRoutes } from './backgrounds'
import { cityRoutes } from './cities'
import { guardControls } from './control'
import { answerErrors, conventions, refuseUnknown } from './conventions'
import { misbehave } from './faults'
import { inboxRoutes } from './inbox'
import { mediaControls, mediaRoutes, uploadRoutes } from './media'
import { memberControls } from './member_controls'
import { ownRecordRoutes } from './own_record'
import { feedRoutes } from './posts'
import { presenceControls } from './presence'
import { profileRoutes } from './profiles'
import { realtimeControls } from './realtime'
import { relationControls, relationRoutes } from './relations'
import { populate } from './seeds'
import { openToPages, storageRoutes } from './storage'
import { storyRoutes } from './stories'
import { streamRoutes } from './streams'
import { World } from './world'

export interface Service {
  readonly address: string
  /** Somebody to sign in as, and a way in for somebody new. */
  readonly email: string
  readonly invitation: string
  close(): Promise<void>
}

interface Options {
  /** Without one, a free port is taken. */
  port?: number
  /** The life of an access token. */
  accessSeconds?: number
  /** Hears of mailed codes and of mistakes of the app; nobody, if left out. */
  tell?: (line: string) => void
}

/** Starts a service of its own, with a fresh world. */
export async function startService({
  port = 0,
  accessSeconds = 900,
  tell = () => {},
}: Options = {}): Promise<Service> {
  const app = fastify({ forceCloseConnections: true, bodyLimit: 256 * 1024 })
  const world = new World(new AppConfig(), accessSeconds, tell)
  const { host, invitation } = populate(world)

  app.setErrorHandler(answerErrors)
  openToPages(app)
  const faultControls = misbehave(app)

  await app.register(
    async control => {
      guardControls(control)
      faultControls(control)
      appConfigControls(control, world.config)
      accountControls(control, world)
      memberControls(control, world)
      relationControls(control, world)
      presenceControls(control, world)
      mediaControls(control, world)
      realtimeControls(control, world.realtime)
      refuseUnknown(control)
    },
    { prefix: '/control' },
  )
  await app.register(
    async v1 => {
      conventions(v1, world.config, token => world.logins.memberOf(token))
      appConfigRoutes(v1, world.config)
      accountRoutes(v1, world)
      cityRoutes(v1)
      ownRecordRoutes(v1, world)
      mediaRoutes(v1, world)
      backgroundRoutes(v1, world)
      profileRoutes(v1, world)
      relationRoutes(v1, world)
      feedRoutes(v1, world)
      storyRoutes(v1, world)
      streamRoutes(v1, world)
      inboxRoutes(v1, world)
      refuseUnknown(v1)
    },
    { prefix: '/v1' },
  )
  await storageRoutes(app, world.storage)
  await uploadRoutes(app, world)
  appFiles(app, fileURLToPath(new URL('../dist', import.meta.url)))

  world.realtime.listen(app.server)
  const address = await app.listen({ port, host: '127.0.0.1' })
  world.storage.origin = address
  return {
    address,
    email: host.email,
    invitation,
    close: async () => {
      await world.realtime.close()
      await app.close()
    },
  }
}
