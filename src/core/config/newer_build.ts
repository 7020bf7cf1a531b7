import type { ComponentType, ReactNode } from 'react'
import { provider } from '@/platform/container/container'

/**
 * Some parts of the app come from its server when they are first needed, and after some weeks it has only those of newer
 * builds. Who misses one is then offered the newer build: no other try would help.
 */
export interface NewerBuild {
  /**
   * What offers it, to be drawn in the place of the part; the children stand there if it is withdrawn. Undefined: there
   * is none, or its server is out of reach.
   */
  readonly find: () => Promise<ComponentType<{ children: ReactNode }> | undefined>
  /** Offers it in a message, for a part that has no place of its own. */
  readonly tell: () => Promise<void>
}

/** The part of the app that knows of updates overrides it. */
export const newerBuildProvider = provider<NewerBuild>('newerBuild', () => ({
  find: async () => undefined,
  tell: async () => {},
}))
