import { sameMembers } from '../container/same_members'

interface DeviceSteps<Wish, Device> {
  open: (wish: Wish) => Promise<Device>
  close: (device: Device) => void | Promise<void>
  /** Tells when the device ends by itself. */
  watch?: (device: Device, lost: (why: unknown) => void) => void
  /** The device, whenever it has come to what is wanted; nothing while it is off. */
  settled: (device: Device | undefined) => void
  /** The device could not do what is wanted, or no longer does: it stays off until the next wish. */
  failed: (error: unknown) => void
}

/** Brings a device to what is wanted, one step at a time, so that quick wishes never race; the latest wins. */
export class DeviceSwitch<Wish, Device> {
  #wish: Wish | undefined
  #isBusy = false
  #opened: { readonly device: Device; readonly wish: Wish } | undefined

  constructor(private readonly steps: DeviceSteps<Wish, Device>) {}

  /** `wish`: plain data that says which device, and how good. Undefined turns it off. */
  want(wish: Wish | undefined) {
    this.#wish = wish
    if (!this.#isBusy) void this.#follow()
  }

  async #follow() {
    this.#isBusy = true
    while (!sameMembers(this.#wish, this.#opened?.wish)) {
      const wish = this.#wish
      try {
        await this.#step()
      } catch (error) {
        // Something else is wanted by now, and that may work.
        if (!sameMembers(wish, this.#wish)) continue
        this.#wish = undefined
        this.#isBusy = false
        return this.steps.failed(error)
      }
    }
    this.#isBusy = false
    this.steps.settled(this.#opened?.device)
  }

  /** A phone may lend no second device before it has got the first one back. */
  async #step() {
    const { open, close, watch } = this.steps
    if (this.#opened) {
      const { device } = this.#opened
      this.#opened = undefined
      return close(device)
    }
    const wish = this.#wish!
    const device = await open(wish)
    this.#opened = { device, wish }
    watch?.(device, why => {
      if (this.#opened?.device !== device) return
      this.want(undefined)
      this.steps.failed(why)
    })
  }
}
