import { readdir } from 'node:fs/promises'
import type { FastifyInstance } from 'fastify'
import type { Album } from './areas/media/album'
import type { FirstPeople } from './areas/people/first_people'
import type { Chance } from './kit/random'
import type { Upgrade } from './kit/upgrades'
import type { World } from './world'

/** What first content is made of. Chance and album are the area's own: what it draws changes nothing elsewhere. */
export interface Beginning extends FirstPeople {
  readonly chance: Chance
  readonly album: Album
}

/** One part of the contract. Its folder holds all of it, and exports this from `area.ts`. */
export interface Area {
  /** Locations under "/v1", where the conventions hold. */
  routes?(v1: FastifyInstance): void
  /** Locations under "/control", for this machine only. */
  controls?(control: FastifyInstance): void
  /** Locations at the root, for requests without a member, such as those to the storage. */
  outside?(app: FastifyInstance): void | Promise<void>
  /** By the path of each: connections that become something else than HTTP. `vite.config.ts` must know the path, too. */
  upgrades?: Readonly<Record<string, Upgrade>>
  /** Puts in what is there from the start. */
  populate?(beginning: Beginning): void
  /** Puts in what is made of the first content of other areas. */
  connect?(beginning: Beginning): void
  /** The service ends: so does whatever would go on by itself. */
  close?(): void | Promise<void>
}

export type MakeArea = (world: World) => Area

const folder = new URL('areas/', import.meta.url)

/** Every folder of `areas` is one: a new one is found by itself. */
export const areas: ReadonlyMap<string, MakeArea> = new Map(
  await Promise.all(
    (await readdir(folder)).sort().map(async name => {
      const { default: make }: { default: MakeArea } = await import(new URL(`${name}/area.ts`, folder).href)
      return [name, make] as const
    }),
  ),
)
