interface DeviceSteps<T> {
  start: () => Promise<T>
  stop: (device: T) => void | Promise<void>
  /** The device, whenever it has come to what is wanted; nothing while it is off. */
  settled: (device: T | undefined) => void
  /** It is left as it is until the next wish. */
  failed: (error: unknown) => void
}

/** Brings a device to what is wanted, one step at a time, so that quick wishes never race; the latest wins. */
export class DeviceSwitch<T> {
  #isWanted = false
  #isBusy = false
  #device: { readonly it: T } | undefined

  constructor(private readonly steps: DeviceSteps<T>) {}

  want(isOn: boolean) {
    this.#isWanted = isOn
    if (!this.#isBusy) void this.#follow()
  }

  async #follow() {
    const { start, stop, settled, failed } = this.steps
    this.#isBusy = true
    try {
      while (this.#isWanted !== (this.#device !== undefined)) {
        if (this.#device) {
          const { it } = this.#device
          this.#device = undefined
          await stop(it)
        } else this.#device = { it: await start() }
      }
      settled(this.#device?.it)
    } catch (error) {
      failed(error)
    } finally {
      this.#isBusy = false
    }
  }
}
