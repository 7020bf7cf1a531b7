import { createScope, override } from '@/platform/container/container'
import { filesProvider } from '@/platform/files/files'
import { memoryFiles } from '@/platform/files/memory_files'
import { DrivenLifecycle, lifecycleProvider } from '@/platform/lifecycle'
import { secureStorageProvider } from '@/platform/secure_storage'
import { after } from '@/platform/timers'
import { sessionProvider } from '../auth/session'
import { loginFor, MemorySecrets } from '../auth/testing'
import { TokenStorage } from '../auth/token_storage'
import { appConfigProvider } from '../config/app_config'
import { type Connect, type ConnectionListener, connectProvider } from './connection'
import { realtimeClientProvider } from './realtime_client'

/** Stands for the service's end of the lines in tests: it notes who calls, and connects or refuses as told. */
export class ScriptedService {
  /** The tokens of all calls, with the seconds since the start. */
  readonly calls: string[] = []
  readonly sent: unknown[] = []
  /** Open lines, by the token that opened them. */
  readonly lines = new Map<string, ConnectionListener>()
  readonly #start = Date.now()

  /** What the next calls meet; after that they are connected. */
  constructor(readonly script: ('refused' | 'lost' | 'connected')[] = []) {}

  readonly connect: Connect = async (token, listener) => {
    this.calls.push(`${Math.floor((Date.now() - this.#start) / 1000)} s: ${token}`)
    const meets = this.script.shift() ?? 'connected'
    const hangUp = after(0, () => {
      if (meets !== 'connected') return listener.ended(meets)
      this.lines.set(token, listener)
      listener.connected()
    })
    return {
      send: (name, payload) => void this.sent.push([name, payload]),
      ask: async () => ({ ok: true }),
      close: () => {
        hangUp()
        this.lines.delete(token)
      },
    }
  }

  tell(name: string, payload: unknown) {
    for (const line of this.lines.values()) line.heard(name, payload)
  }

  cut() {
    for (const [token, line] of this.lines) {
      this.lines.delete(token)
      line.ended('lost')
    }
  }
}

/** A phone on which Boris is signed in and Anna is kept. */
export async function phone(service = new ScriptedService(), connect = service.connect) {
  const secrets = new MemorySecrets()
  const storage = new TokenStorage(secrets)
  await storage.storeLogin(loginFor('anna'), { isCurrent: true })
  await storage.switchLogin(undefined, undefined, { isCurrent: true })
  await storage.storeLogin(loginFor('boris'), { isCurrent: true })
  const lifecycle = new DrivenLifecycle()
  const scope = createScope({
    overrides: [
      override(secureStorageProvider, () => secrets),
      override(filesProvider, memoryFiles),
      override(lifecycleProvider, () => lifecycle),
      override(appConfigProvider, () => ({ apiBase: 'https://tavo.test' })),
      override(connectProvider, () => connect),
    ],
  })
  scope.read(realtimeClientProvider)
  return { scope, service, lifecycle, session: scope.read(sessionProvider.controller) }
}
