import type { Browser } from '@playwright/test'

interface PageEvent {
  readonly method: string
  readonly params: { requestId: string; type: string; encodedDataLength: number }
}

export interface PlainPage {
  readonly events: PageEvent[]
  send<T>(method: string, params?: object): Promise<T>
  /** The value of an expression, or what its promise settles with. */
  read<T>(expression: string): Promise<T>
  close(): Promise<unknown>
}

export interface Phone {
  openPage(): Promise<PlainPage>
  giveBack(): Promise<unknown>
}

/**
 * A phone, and its pages without a session of Playwright's own: that makes the engine look up where each Error was made,
 * which slows the start of any React page by 0.15 s that nobody else pays for.
 */
export async function takePhone(browser: Browser): Promise<Phone> {
  const root = await browser.newBrowserCDPSession()
  const { browserContextId } = await root.send('Target.createBrowserContext')
  const openPage = async (): Promise<PlainPage> => {
    const { targetId } = await root.send('Target.createTarget', { url: 'about:blank', browserContextId })
    const { sessionId } = await root.send('Target.attachToTarget', { targetId, flatten: false })
    const answers = new Map<number, (result: unknown) => void>()
    const events: PageEvent[] = []
    root.on('Target.receivedMessageFromTarget', from => {
      if (from.sessionId !== sessionId) return
      const { id, result, ...event } = JSON.parse(from.message)
      if (id === undefined) events.push(event)
      else answers.get(id)!(result)
    })
    const send = <T>(method: string, params: object = {}) =>
      new Promise<T>((answered, failed) => {
        const id = answers.size + 1
        answers.set(id, result => answered(result as T))
        root
          .send('Target.sendMessageToTarget', { sessionId, message: JSON.stringify({ id, method, params }) })
          .catch(failed)
      })
    const read = async <T>(expression: string) => {
      const options = { expression, awaitPromise: true, returnByValue: true }
      return (await send<{ result: { value: T } }>('Runtime.evaluate', options)).result.value
    }
    await send('Emulation.setDeviceMetricsOverride', {
      width: 390,
      height: 844,
      deviceScaleFactor: 2,
      mobile: true,
    })
    return { events, send, read, close: () => root.send('Target.closeTarget', { targetId }) }
  }
  return { openPage, giveBack: () => root.send('Target.disposeBrowserContext', { browserContextId }) }
}
