import { provider } from '@/platform/container/container'
import { appConfigProvider } from '../config/app_config'
import type { JsonObject } from '../json'

/** One line to the service. Once ended it stays so. */
export interface Connection {
  send(name: string, payload: JsonObject): void
  /** Settles with the service's acknowledgement; fails when none comes in ten seconds. */
  ask(name: string, payload: JsonObject): Promise<unknown>
  /** Ends it without a word to whoever listens. */
  close(): void
}

export interface ConnectionListener {
  connected(): void
  heard(name: string, payload: unknown): void
  /** Refused: the service does not accept the token. */
  ended(why: 'refused' | 'lost'): void
}

export type Connect = (token: string, listener: ConnectionListener) => Promise<Connection>

export const connectProvider = provider<Connect>('connect', ref => {
  const { apiBase } = ref.watch(appConfigProvider)
  return async (token, listener) => {
    // Loaded late, since nobody needs the library before signing in.
    const { connectSocket } = await import('./socket_io')
    return connectSocket(apiBase, token, listener)
  }
})
