import { Controller, controllerFamily, type Provider } from '@/platform/container/container'
import type { Records } from './records'

class CurrentRecord<T extends { readonly id: string }> extends Controller<T | undefined> {
  readonly #stop: () => void

  constructor(records: Records<T>, id: string) {
    super(records.get(id))
    this.#stop = records.listen(id, () => {
      this.state = records.get(id)
    })
  }

  override dispose() {
    this.#stop()
  }
}

/** The current copy of each record for views to watch, by id. Nothing, as long as it is not known or when it is gone. */
export const recordFamily = <T extends { readonly id: string }>(
  name: string,
  records: Provider<Records<T>>,
) => controllerFamily(name, (ref, id: string) => new CurrentRecord(ref.watch(records), id))
