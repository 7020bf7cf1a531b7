import fastify from 'fastify'
import { areas, type MakeArea } from './area'
import { openInvitation } from './areas/accounts/first_invitations'
import { Album } from './areas/media/album'
import { openToPages } from './areas/media/storage'
import { firstPeople } from './areas/people/first_people'
import type { Member } from './areas/people/members'
import { Releases } from './areas/releases/releases'
import { appFiles } from './kit/app_files'
import { guardControls } from './kit/control'
import { answerErrors, conventions, refuseUnknown } from './kit/conventions'
import { misbehave } from './kit/faults'
import { Chance } from './kit/random'
import { answerUpgrades } from './kit/upgrades'
import { World } from './world'

export interface Service {
  readonly address: string
  /** The email of somebody to sign in as, and an invitation for somebody new. */
  readonly email: string
  readonly invitation: string
  /** Members who may do more than others. */
  readonly staff: readonly Pick<Member, 'email' | 'role' | 'permissions'>[]
  close(): Promise<void>
}

interface Options {
  /** Without one, a free port is taken. */
  port?: number
  /** The life of an access token. */
  accessSeconds?: number
  /** Hears of mailed codes and of mistakes of the app; nobody, if left out. */
  tell?: (line: string) => void
  /** Also sends pushes to phones whose app is closed. */
  webPush?: boolean
  /** The lowest version of the app that the service takes, in place of the one in its rules. */
  oldestApp?: string
  /** Areas beside those of the contract, by name. */
  more?: Readonly<Record<string, MakeArea>>
}

/** Starts a service of its own, with a fresh world. */
export async function startService({
  port = 0,
  more = {},
  oldestApp,
  ...settings
}: Options = {}): Promise<Service> {
  const app = fastify({ forceCloseConnections: true, bodyLimit: 256 * 1024 })
  const world = new World(settings)
  const all = Array.from([...areas, ...Object.entries(more)], ([name, make]) => ({ name, ...make(world) }))

  const people = firstPeople(world)
  const beginning = (name: string) => {
    const chance = new Chance(name)
    return { ...people, chance, album: new Album(world.storage, chance) }
  }
  for (const { name, populate } of all) populate?.(beginning(name))
  for (const { name, connect } of all) connect?.(beginning(`${name} of others`))

  app.setErrorHandler(answerErrors)
  openToPages(app)
  const faultControls = misbehave(app)

  await app.register(
    async control => {
      guardControls(control)
      faultControls(control)
      for (const { controls } of all) controls?.(control)
      refuseUnknown(control)
    },
    { prefix: '/control' },
  )
  await app.register(
    async v1 => {
      conventions(v1, world)
      for (const { routes } of all) routes?.(v1)
      refuseUnknown(v1)
    },
    { prefix: '/v1' },
  )
  for (const { outside } of all) await outside?.(app)
  appFiles(app, world.part(Releases).files)

  const endUpgraded = answerUpgrades(app.server, Object.assign({}, ...all.map(each => each.upgrades)))
  const address = await app.listen({ port, host: '127.0.0.1' })
  world.storage.origin = address
  world.config.replace({
    updates: {
      androidManifestUrl: `${address}/release.json`,
      ...(oldestApp !== undefined && { minVersion: oldestApp }),
    },
  })
  return {
    address,
    email: people.host.email,
    invitation: openInvitation,
    staff: people.people.filter(({ role }) => role !== 'USER'),
    close: async () => {
      for (const { close } of all) await close?.()
      endUpgraded()
      await app.close()
    },
  }
}
