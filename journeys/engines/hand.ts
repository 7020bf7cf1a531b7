import { setTimeout as wait } from 'node:timers/promises'
import type { EnginePage } from './engine_page'

const controls =
  'button, a[href], input, textarea, select, label, [role=button], [role=radio], [role=switch], [role=menuitem], [role=tab]'

interface Which {
  /** A selector; anything that can be pressed when absent. */
  kind?: string
  /** Whether the name must be the whole one, not only a part of it. */
  exact?: boolean
}

/** A member's hand and eye: finds things by what a person would call them, and waits until they are there. */
export class Hand {
  constructor(readonly page: EnginePage) {}

  async tap(name: string, which?: Which) {
    await this.find(name, which)
    // Something else could be there by the time that the finger is.
    await this.still()
    // Taps come quicker than any finger's: the app would take two in one place for a double tap, but not after typing.
    await this.page.run(() => void document.dispatchEvent(new Event('input')))
    await patiently(`"${name}" cannot be tapped`, async () => {
      try {
        await this.page.click(await this.find(name, which))
        return true
      } catch (error) {
        // Something has just come to lie over it, or it still comes itself: another try will find out.
        if (/intercepted|not interactable|could not be scrolled into view/.test(String(error))) return false
        throw error
      }
    })
  }

  async type(field: string, text: string) {
    await this.page.type(await this.find(field, { kind: 'input, textarea' }), text)
  }

  see = (text: string) => this.find(text, { kind: '*' })
  title = (text: string) => this.find(text, { kind: 'h1' })

  find = (name: string, { kind = controls, exact = false }: Which = {}) =>
    patiently(`Nobody sees "${name}" (${kind})`, () => this.page.find(look, name, kind, exact))

  gone = (name: string, { kind = '*', exact = false }: Which = {}) =>
    patiently(`"${name}" (${kind}) stays`, async () => !(await this.page.find(look, name, kind, exact)))

  /** Waits until no page moves. */
  still = () =>
    this.until(() =>
      [...document.querySelectorAll('[data-phase=entering], [data-phase=leaving]')].every(each =>
        each.closest('[data-covered]'),
      ),
    )

  /** Waits until this is true in the page. */
  until = <A extends unknown[], R>(isSo: (...args: A) => R, ...args: A) =>
    patiently(`Never so: ${isSo}`, () => this.page.run(isSo, ...args))
}

async function patiently<T>(complaint: string, ask: () => Promise<T>): Promise<NonNullable<T>> {
  for (const end = Date.now() + 120_000; Date.now() < end; await wait(50)) {
    const answer = await ask().catch(error => {
      // The page has just replaced the element: another try finds the new one.
      if (!/stale/.test(String(error))) throw error
    })
    if (answer) return answer
  }
  throw new Error(complaint)
}

/** Runs in the page: the topmost thing of this name that can be seen and used. */
function look(name: string, kind: string, exact: boolean): Element | undefined {
  const nameOf = (each: Element) => {
    const label = (each as HTMLInputElement).labels?.[0]?.textContent
    const words =
      each.getAttribute('aria-label') || label || each.getAttribute('placeholder') || each.textContent
    return (words ?? '').replace(/\s+/g, ' ').trim()
  }
  const all = [...document.querySelectorAll(kind)].filter(
    each =>
      (exact ? nameOf(each) === name : nameOf(each).includes(name)) &&
      !each.closest('[inert], :disabled, [aria-disabled=true]') &&
      each.checkVisibility({ visibilityProperty: true, contentVisibilityAuto: true }),
  )
  return all.filter(each => !all.some(other => other !== each && each.contains(other))).at(-1)
}
