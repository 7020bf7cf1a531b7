import { override } from '@/platform/container/container'
import { after } from '@/platform/time/timers'
import { secretsOf } from '../auth/testing'
import { startPhone } from '../testing'
import { type Connect, type ConnectionListener, connectProvider } from './connection'
import { realtimeClientProvider } from './realtime_client'

/** Stands for the service's end of the lines in tests: it notes who calls, and connects or refuses as told. */
export class ScriptedService {
  /** The second and the token of each call. */
  readonly calls: string[] = []
  readonly sent: unknown[] = []
  /** Open lines, by the token that opened them. */
  readonly lines = new Map<string, ConnectionListener>()
  readonly #start = Date.now()

  /** What the next calls meet; after that they are connected, and stay so. */
  constructor(readonly script: ('refused' | 'lost' | 'cut')[] = []) {}

  readonly connect: Connect = async (token, listener) => {
    this.calls.push(`${Math.floor((Date.now() - this.#start) / 1000)}:${token}`)
    const meets = this.script.shift()
    const hangUp = after(0, () => {
      if (meets === 'refused' || meets === 'lost') return listener.ended(meets)
      this.lines.set(token, listener)
      listener.connected()
      if (meets === 'cut') this.cut()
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
  const secrets = await secretsOf('anna', 'boris')
  const { scope, ...rest } = startPhone(
    secrets,
    override(connectProvider, () => connect),
  )
  scope.read(realtimeClientProvider)
  return { scope, service, ...rest }
}
