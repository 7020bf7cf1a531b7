import type { ComponentType, ReactNode } from 'react'
import { provider } from '@/platform/container/container'

/**
 * Some parts of the app come from its server when they are first needed, and after some weeks it has only those of newer
 * builds. Who misses one is then offered the newer build: no other try would help.
 */
export interface NewerBuild {
  /** Offers it in the place of the part. The children stand there if it is withdrawn. */
  readonly Offer: ComponentType<{ children: ReactNode }>
  /** Offers it in a message, for a part that has no place of its own. */
  readonly tell: () => Promise<void>
}

/**
 * Looks for it. Undefined: there is none, or the server is out of reach. The part of the app that knows of updates
 * overrides it.
 */
export const findNewerBuildProvider = provider(
  'findNewerBuild',
  () => async (): Promise<NewerBuild | undefined> => undefined,
)

/** For parts that have no place of their own: does not fail, whatever becomes of them. */
export const tellOfNewerBuildProvider = provider('tellOfNewerBuild', ref => {
  const find = ref.watch(findNewerBuildProvider)
  return (...parts: Promise<unknown>[]) =>
    void Promise.all(parts)
      .catch(async () => (await find())?.tell())
      // On a dead line, the part that looks for updates may be missing, too.
      .catch(() => {})
})
