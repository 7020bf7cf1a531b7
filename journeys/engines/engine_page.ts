// A page in an engine that Playwright does not drive: the commands of W3C WebDriver, whatever carries them.

import { setTimeout as wait } from 'node:timers/promises'

/** Sends one command of WebDriver; paths begin behind the session. */
export type Ask = (method: 'GET' | 'POST' | 'DELETE', path: string, body?: object) => Promise<unknown>

/** How the protocol names a thing of the page. */
const elementKey = 'element-6066-11e4-a52e-4f735466cecf'

export type ElementName = { readonly [elementKey]: string }

interface Rect {
  readonly width: number
  readonly height: number
}

export class EnginePage {
  constructor(
    readonly ask: Ask,
    private readonly end: () => void | Promise<void>,
  ) {}

  /** Runs a function in the page, as Playwright's `evaluate`: it sees nothing but its arguments. */
  run<A extends unknown[], R>(act: (...args: A) => R, ...args: A) {
    const script = `return (${act}).apply(null, arguments)`
    return this.ask('POST', '/execute/sync', { script, args }) as Promise<Awaited<R>>
  }

  /** The topmost element that the function finds. */
  find<A extends unknown[]>(look: (...args: A) => Element | undefined, ...args: A) {
    return this.run(look, ...args) as unknown as Promise<ElementName | null>
  }

  back = () => this.ask('POST', '/back')
  click = (element: ElementName) => this.ask('POST', `/element/${element[elementKey]}/click`, {})
  type = (element: ElementName, text: string) =>
    this.ask('POST', `/element/${element[elementKey]}/value`, { text })

  /** Again, if nothing comes of it: a page that is just going back ends a visit which has only begun. */
  async open(url: string) {
    await this.run(() => void Object.assign(window, { isLeft: true }))
    for (;;) {
      await this.ask('POST', '/url', { url })
      for (const end = Date.now() + 5_000; Date.now() < end; await wait(50))
        if ((await this.run(() => 'isLeft' in window)) === false) return
    }
  }

  /** A finger that goes from one place to another. WebKitGTK has none. */
  async drag(from: readonly [number, number], to: readonly [number, number]) {
    const move = ([x, y]: readonly [number, number], duration: number) => ({
      type: 'pointerMove',
      x,
      y,
      duration,
    })
    const actions = [move(from, 0), { type: 'pointerDown', button: 0 }, move(to, 300)]
    const finger = { type: 'pointer', id: 'finger', parameters: { pointerType: 'touch' } }
    await this.ask('POST', '/actions', {
      actions: [{ ...finger, actions: [...actions, { type: 'pointerUp', button: 0 }] }],
    })
  }

  async screenshot() {
    return Buffer.from((await this.ask('GET', '/screenshot')) as string, 'base64')
  }

  /** Windows have bars: they grow until the page itself has the size of a phone. */
  async resize({ width, height }: Rect) {
    for (let i = 0; i < 20; i++) {
      const page = await this.run(() => ({ width: innerWidth, height: innerHeight }))
      if (page.width === width && page.height === height) return
      const window = (await this.ask('GET', '/window/rect')) as Rect
      await this.ask('POST', '/window/rect', {
        width: window.width + width - page.width,
        height: window.height + height - page.height,
      })
    }
    throw new Error('The window does not take the size of a phone')
  }

  async stop() {
    await this.ask('DELETE', '').catch(() => {})
    await this.end()
  }
}
